/**
 * The built-in plugins that may reach the network from their own runtime, and the origins that each
 * may connect to. The build makes a host page for every entry, and whoever serves it gives it the
 * policy that admits these origins and nothing else.
 */
export const PLUGIN_NETWORK_ORIGINS: Readonly<Record<string, readonly string[]>> = {
  'zarvo.telemetry': ['https://eu.i.posthog.com'],
}
