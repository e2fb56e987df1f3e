/** Sending mail: through a server where one is set, and else into files that a person can open. */

import { randomUUID } from 'node:crypto'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

export interface Mail {
  to: string
  subject: string
  text: string
}

/** Gives the file that a mail became, where none are sent. */
export type SendMail = (mail: Mail) => Promise<string | undefined>

export interface MailServer {
  /** `smtp:` or `smtps:`, with the user name and password in it. */
  url: string
  /** The sender's address. */
  from: string
}

export function mailThrough({ url, from }: MailServer): SendMail {
  return async ({ to, ...mail }) => {
    const { createTransport } = await import('nodemailer')
    // An address in its own field is never read as a list of them.
    await createTransport(url).sendMail({ from, to: { name: '', address: to }, ...mail })
    return undefined
  }
}

/** One file for each mail, named by its time; only the person can read them. */
export function mailIntoFiles(folder: string, now: () => Date): SendMail {
  return async ({ to, subject, text }) => {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    const time = now().toISOString().replaceAll(':', '-')
    const file = join(folder, `${time} ${subject} ${randomUUID().slice(0, 4)}.txt`)
    writeFileSync(file, `To: ${to}\nSubject: ${subject}\n\n${text}\n`, { mode: 0o600 })
    return file
  }
}
