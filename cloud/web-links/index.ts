/**
 * Previews of web links: a page is read as a stranger sees it, and only the few words and pictures of
 * its head are kept, by whoever asked.
 */

import { cutText } from '@zarvo/basics/text'
import { MINUTE } from '@zarvo/basics/time'
import {
  WEB_LINK_LIMITS,
  webLinkAddress,
  type WebLinkPreview,
} from '@zarvo/contracts/daemon/content/web-links'
import { RateLimit } from '../base/rate-limit.ts'
import { CallRefusal } from '../base/refusal.ts'
import { CannotTell, internet, type Network, NothingPublic, readPublic } from './network.ts'
import { readHead } from './page-head.ts'
import { pictureAddress } from './pictures.ts'

const PAGE_BYTES = 2 * 1024 * 1024
const PAGE_TIME = 10_000
/** A preview without its pictures is better than none. */
const PICTURE_TIME = 5000

export class Previews {
  readonly #limit: RateLimit

  constructor(
    readonly now: () => Date,
    readonly network: Network = internet,
  ) {
    this.#limit = new RateLimit(60, MINUTE, now)
  }

  /** Null when the address yields nothing public; a refusal that passes when nobody can tell now. */
  async read(address: unknown, accountId: string): Promise<WebLinkPreview | null> {
    const url = checkedAddress(address)
    if (!this.#limit.take(accountId)) {
      throw new CallRefusal('Too many links were read. Wait a minute and try again.', 429)
    }
    try {
      return await this.#preview(url)
    } catch (failure) {
      if (failure instanceof NothingPublic) return null
      if (failure instanceof CannotTell) throw new CallRefusal('The page cannot be read now.', 503)
      throw failure
    }
  }

  async #preview(url: string): Promise<WebLinkPreview | null> {
    const page = await readPublic(this.network, url, {
      bytes: PAGE_BYTES,
      accept: 'text/html,application/xhtml+xml',
      signal: AbortSignal.timeout(PAGE_TIME),
    })
    if (!/^(?:text\/html|application\/xhtml\+xml)\b/.test(page.type)) return null
    const head = readHead(textOf(page.bytes, page.type), page.url)
    const [icon, thumbnail] = await Promise.all([
      this.#picture(head.icons, WEB_LINK_LIMITS.iconBytes),
      this.#picture(head.pictures, WEB_LINK_LIMITS.thumbnailBytes),
    ])
    const found = {
      title: words(head.title, WEB_LINK_LIMITS.title),
      description: words(head.description, WEB_LINK_LIMITS.description),
      provider: words(head.site, WEB_LINK_LIMITS.provider),
      icon,
      thumbnail,
    }
    const said = Object.entries(found).filter(([, value]) => value !== undefined)
    if (said.length === 0) return null
    return { url, ...Object.fromEntries(said), readAt: this.now().toISOString() }
  }

  /** The first of some pictures that can be had and is small enough. */
  async #picture(addresses: string[], limit: number): Promise<string | undefined> {
    const signal = AbortSignal.timeout(PICTURE_TIME)
    for (const address of addresses.slice(0, 3)) {
      const limits = { bytes: limit, accept: 'image/*', signal }
      const file = await readPublic(this.network, address, limits).catch(() => undefined)
      const picture = file && !file.cut ? pictureAddress(file.bytes) : undefined
      if (picture !== undefined) return picture
    }
    return undefined
  }
}

function checkedAddress(address: unknown): string {
  try {
    return webLinkAddress(address)
  } catch (failure) {
    throw failure instanceof Error ? new CallRefusal(failure.message) : failure
  }
}

/** Reads a page in its own alphabet, which its server or its first lines name. */
function textOf(bytes: Buffer, type: string): string {
  const named = /charset=["']?([\w-]+)/i
  const label = named.exec(type)?.[1] ?? named.exec(bytes.toString('latin1', 0, 1024))?.[1]
  try {
    return new TextDecoder(label).decode(bytes)
  } catch {
    // No alphabet goes by that name.
    return new TextDecoder().decode(bytes)
  }
}

function words(text: string | undefined, limit: number): string | undefined {
  const said = text?.replaceAll('\0', '').replace(/\s+/g, ' ').trim()
  return said ? cutText(said, limit) : undefined
}
