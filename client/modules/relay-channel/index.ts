/**
 * The window's way to the person's other computers: encrypted channels, pairing, and what is done over
 * them. Load it with the first server: it brings the ciphers along.
 */

import { connectEnvironment } from './connection.ts'
import { deviceKey, indexedDeviceKeys, memoryDeviceKeys, rememberMembership } from './device-key.ts'
import { signAdmission, signRemoval, trustedEnvironmentKey } from './keyring-signing.ts'
import { pairWithCode } from './pair-with-code.ts'
import { createServerUpdates } from './server-updates.ts'
import { sharedEnvironment } from './shared-connection.ts'
import { readStaged } from './staged.ts'
import { compatibility, serverStatus, serverUpdate, watchStatus } from './status.ts'
import { relayTerminalBridge, startTerminal, terminalInfo } from './terminal-bridge.ts'

export type { ConnectOptions } from './connection.ts'
export type { DeviceIdentity, DeviceKeyStore } from './device-key.ts'
export { RelayChannelError } from './error.ts'
export type { Pairing, PairingOptions } from './pair-with-code.ts'
export type { RelayConnection, RelayState, RelaySubscription } from './relay-connection.ts'
export type { ServerUpdates } from './server-updates.ts'
export { RemoteIncompatible } from './status.ts'
export type { RelayTerminalBridge } from './terminal-bridge.ts'

/**
 * Gathers the module's functions in one object, so that whoever loads it gets a single value. They
 * build on one another: pairing stores a keyring membership with the device's key, the anchor kept
 * there lets an environment's key be found in a verified keyring, and a connection is opened with
 * that key. A shared connection offers the same interface as a direct one, and is a direct one
 * where the browser lacks locks or broadcast channels, so callers need not tell them apart.
 */
export const relayChannel = {
  connectEnvironment,
  sharedEnvironment,
  serverStatus,
  watchStatus,
  compatibility,
  serverUpdate,
  createServerUpdates,
  deviceKey,
  indexedDeviceKeys,
  memoryDeviceKeys,
  rememberMembership,
  pairWithCode,
  signAdmission,
  signRemoval,
  trustedEnvironmentKey,
  readStaged,
  relayTerminalBridge,
  terminalInfo,
  startTerminal,
}
