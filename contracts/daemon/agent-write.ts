/** An agent's writing run: a `workAgent` request whose `action` is `write`. */

export const AGENT_WRITE_LIMITS = {
  prompt: 600_000,
  schema: 32_768,
  timeoutMs: 300_000,
  /** For a run that looks things up on the web. */
  webTimeoutMs: 600_000,
  streamed: 262_144,
} as const
