/** Where the phone's app lives: a host of its own beside the cloud's. */

const CLOUD = 'cloud.'
const PHONE = 'mobile.'

/** The app's origin for a cloud, or nothing for one that has no such host beside it. */
export function phoneOriginOf(cloud: string): string | undefined {
  if (!URL.canParse(cloud)) return undefined
  const { protocol, host } = new URL(cloud)
  const served = ['https:', 'http:'].includes(protocol)
  return served && host.startsWith(CLOUD) && host !== CLOUD
    ? `${protocol}//${PHONE}${host.slice(CLOUD.length)}`
    : undefined
}
