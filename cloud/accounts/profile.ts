/** What a person tells of themself: a name and a picture. */

import type { JsonObject } from '@zarvo/basics/json'
import { cutText } from '@zarvo/basics/text'
import { isBase64 } from '@zarvo/basics/values'
import { MAX_AVATAR_BYTES } from '@zarvo/contracts/cloud/profile'
import type { Database } from '@zarvo/sqlite/database'
import { CallRefusal } from '../base/refusal.ts'
import { identityOf, type Profile, profileOf } from './identities.ts'

const LONGEST_NAME = 80

/** Takes a name, a picture as a `data:` address, or null in place of the picture. */
export function updateProfile(database: Database, subject: string, change: JsonObject): Profile {
  // A name that is not a string is passed over without a refusal, and the kept one stays.
  if (typeof change.name === 'string') {
    const name = cutText(change.name.trim().replace(/\s+/g, ' '), LONGEST_NAME)
    database.run('UPDATE identities SET name = ? WHERE subject = ?', name, subject)
  }
  // Absent and null differ here: `undefined` leaves the kept picture alone, null clears it, and
  // anything else has to pass `checkedPicture`.
  if (change.picture !== undefined) {
    const picture = change.picture === null ? null : checkedPicture(change.picture)
    database.run('UPDATE identities SET picture = ? WHERE subject = ?', picture, subject)
  }
  return profileOf(identityOf(database, subject))
}

function checkedPicture(picture: unknown): string {
  const [, type, content] = /^data:image\/(webp|jpeg);base64,(.+)$/.exec(String(picture)) ?? []
  if (!isBase64(content, MAX_AVATAR_BYTES)) throw notAPicture()
  const bytes = Buffer.from(content, 'base64')
  // The type in the address is only the sender's word, so the first bytes have to agree with it. A
  // WebP has `RIFF` at 0 and `WEBP` at 8, with a size between them; a JPEG labelled `webp` is
  // refused.
  const isWebp =
    bytes.toString('latin1', 0, 4) === 'RIFF' && bytes.toString('latin1', 8, 12) === 'WEBP'
  const isJpeg = bytes.subarray(0, 3).equals(Buffer.from([0xff, 0xd8, 0xff]))
  // The size is measured on the decoded bytes, since base64 spends four characters on every three
  // of them.
  if (bytes.length > MAX_AVATAR_BYTES || !(type === 'webp' ? isWebp : isJpeg)) throw notAPicture()
  return String(picture)
}

function notAPicture(): CallRefusal {
  return new CallRefusal('A profile picture is a WebP or JPEG image of at most 64 KiB.')
}
