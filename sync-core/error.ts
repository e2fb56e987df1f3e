export type SyncCoreErrorCode =
  | 'malformed'
  | 'invalid-value'
  | 'authentication'
  | 'too-large'
  | 'invalid-key'

/** Why something of a channel or a keyring was refused. */
export class SyncCoreError extends Error {
  override readonly name = 'SyncCoreError'
  readonly code: SyncCoreErrorCode

  constructor(code: SyncCoreErrorCode, message: string, cause?: unknown) {
    super(message, cause === undefined ? undefined : { cause })
    this.code = code
  }
}
