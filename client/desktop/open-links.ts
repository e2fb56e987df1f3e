/** Links into Zarvo that the system hands over: `zarvo://open/STORE/ITEM?comment=COMMENT`. */
import type { OpenLink } from '@zarvo/contracts/daemon/shell'

const ID = '([A-Za-z0-9_-]{1,64})'
const OPEN_LINK = new RegExp(`^zarvo://open/${ID}/${ID}/?(?:\\?comment=${ID})?$`)

export function parseOpenLink(address: string): OpenLink | undefined {
  const [, storeId, resourceId, commentId] = OPEN_LINK.exec(address) ?? []
  if (!storeId || !resourceId) return
  return { storeId, resourceId, ...(commentId && { commentId }) }
}

/**
 * Holds the latest link until the page asks for it. Once a page has asked, it hears of new links at
 * once; a page that loads anew asks again, so that no link is lost on the way.
 */
export class OpenLinks {
  #pending: OpenLink | undefined
  #taken = false
  readonly #push: (link: OpenLink) => boolean

  /** `push` shows the link to the page, and tells whether there is one. */
  constructor(push: (link: OpenLink) => boolean) {
    this.#push = push
  }

  /** Whether the address was an open link. */
  receive(address: string): boolean {
    const link = parseOpenLink(address)
    if (!link) return false
    if (!this.#taken || !this.#push(link)) this.#pending = link
    return true
  }

  take(): OpenLink | undefined {
    const link = this.#pending
    this.#pending = undefined
    this.#taken = true
    return link
  }

  pageLoads(): void {
    this.#taken = false
  }
}
