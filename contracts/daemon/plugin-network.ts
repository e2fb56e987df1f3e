/**
 * The built-in plugins that may reach the network from their own runtime, and the origins that each
 * may connect to. The build makes a host page for every entry, and whoever serves it gives it the
 * policy that admits these origins and nothing else.
 */
export const PLUGIN_NETWORK_ORIGINS: Readonly<Record<string, readonly string[]>> = {
  'zarvo.telemetry': ['https://eu.i.posthog.com'],
}

/**
 * What the pages of sandboxed frames may do: run what they are given, and connect to these sources and
 * nothing else. Frames and workers within them are under the same policy.
 */
export function pluginHostPolicy(connect: readonly string[]): string {
  return [
    "default-src 'none'",
    "script-src 'unsafe-inline' blob:",
    'worker-src blob:',
    "style-src 'unsafe-inline'",
    'font-src data:',
    'img-src data: blob:',
    `connect-src ${connect.length > 0 ? connect.join(' ') : "'none'"}`,
    "frame-src 'none'",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ')
}
