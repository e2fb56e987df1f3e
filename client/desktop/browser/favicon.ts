import { nativeImage, type Session } from 'electron'

const MOST_CANDIDATES = 4
const FETCH_TIMEOUT = 5000
/** Larger icons are scaled down, so that a page's icon stays small enough to be sent around. */
const KEPT_AS_IT_IS = 16_384
const SIZE = 32

/** The first usable icon of a page as a data address, fetched as the page itself would fetch it. */
export async function fetchFavicon(
  session: Session,
  candidates: readonly string[],
): Promise<string | undefined> {
  for (const address of candidates.slice(0, MOST_CANDIDATES)) {
    if (!/^(?:https?|data):/i.test(address)) continue
    // A candidate that cannot be had or read gives way to the next.
    const icon = await fetchIcon(session, address).catch(() => undefined)
    if (icon) return icon
  }
}

async function fetchIcon(session: Session, address: string): Promise<string | undefined> {
  const response = await session.fetch(address, { signal: AbortSignal.timeout(FETCH_TIMEOUT) })
  const type = (response.headers.get('content-type') ?? '').split(';')[0]?.trim().toLowerCase()
  if (!response.ok || !type?.startsWith('image/')) return
  const body = Buffer.from(await response.arrayBuffer())
  if (body.length <= KEPT_AS_IT_IS) return `data:${type};base64,${body.toString('base64')}`
  const image = nativeImage.createFromBuffer(body)
  if (!image.isEmpty())
    return image.resize({ width: SIZE, height: SIZE, quality: 'best' }).toDataURL()
}
