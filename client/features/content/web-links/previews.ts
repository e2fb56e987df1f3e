/**
 * Asks the cloud once what stands behind each web link's address, and writes it into the link. Until
 * then, and when nothing is to be had, the link goes by its address.
 */

import { currentWebLinkPreview, validateWebLinkPreview } from '@zarvo/contracts/daemon'
import type { WebLinkPreview } from '@zarvo/contracts/daemon/content/web-links'
import type { WebLinkResource } from '@zarvo/content-domain/resources'

/** The waits after the first failures in a row: offline, too many requests, or the site is down. */
const RETRY_MS = [30_000, 120_000, 600_000, 1_800_000]

export interface WebLinkPreviewOptions {
  /** The link as the window has it now. */
  read(id: string): WebLinkResource | undefined
  /** What the cloud reads there; nothing when nothing is public. Fails when it can't answer now. */
  fetch(url: string): Promise<unknown>
  write(link: WebLinkResource, preview: WebLinkPreview): Promise<unknown>
}

export type WebLinkPreviews = ReturnType<typeof createWebLinkPreviews>

export function createWebLinkPreviews({ read, fetch, write }: WebLinkPreviewOptions) {
  /** By link: the address that was last asked for. */
  const asked = new Map<string, string>()
  const waiting = new Map<string, ReturnType<typeof setTimeout>>()
  const failures = new Map<string, number>()
  let isClosed = false

  async function run(id: string): Promise<void> {
    const link = read(id)
    if (isClosed || !link || link.deletedAt !== undefined) return
    if (currentWebLinkPreview(link) || asked.get(id) === link.url) return
    asked.set(id, link.url)
    let answer: unknown
    try {
      answer = await fetch(link.url)
    } catch {
      asked.delete(id)
      askAgain(id)
      return
    }
    failures.delete(id)
    const preview = validPreview(answer)
    const present = read(id)
    if (isClosed || !present || present.url !== preview?.url) return
    await write(present, preview)
  }

  function askAgain(id: string): void {
    const count = failures.get(id) ?? 0
    failures.set(id, count + 1)
    if (isClosed || count >= RETRY_MS.length) return
    const timer = setTimeout(() => {
      waiting.delete(id)
      void run(id)
    }, RETRY_MS[count])
    waiting.set(id, timer)
  }

  return {
    /** Costs nothing for a link whose preview is current or was asked for. */
    request(id: string): void {
      if (!waiting.has(id)) void run(id)
    },
    close(): void {
      isClosed = true
      for (const timer of waiting.values()) clearTimeout(timer)
      waiting.clear()
    },
  }
}

function validPreview(answer: unknown): WebLinkPreview | undefined {
  try {
    return validateWebLinkPreview(answer)
  } catch {
    return undefined
  }
}
