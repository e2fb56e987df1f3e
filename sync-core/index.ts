/**
 * The end-to-end encrypted channel between a person's devices and environments, and the keyring that
 * says which of them trust each other. Window, service, cloud and relay share it, so that all build the
 * same bytes.
 */

export type { KeyringListing } from '@zarvo/contracts/cloud/environment-link'
export { ChannelCipher, type FrameCrypto, MAX_MESSAGE } from './cipher.ts'
export { fromBase64url, toBase64url } from './encoding.ts'
export { SyncCoreError } from './error.ts'
export {
  type ChannelHandshake,
  receiveHello,
  type ReceivedHello,
  startChannel,
} from './handshake.ts'
export {
  environmentIdOk,
  keyFingerprint,
  normalizePublicKey,
  publicKeyFrom,
  type Sign,
  signatureOk,
} from './identities.ts'
export { joinCode } from './join-code.ts'
export { type KeyringMember, readKeyring, type TrustedKeys, verifyKeyring } from './keyring.ts'
export {
  type KeyringEntry,
  type KeyringRecord,
  keyringRecordSignedBy,
  MAX_LABEL,
  readKeyringRecord,
  signKeyringEntry,
} from './keyring-entries.ts'
export {
  keyringRemovalSignedBy,
  readKeyringRemoval,
  removalKeep,
  signKeyringRemoval,
} from './keyring-removals.ts'
export {
  pairingCode,
  pairingCodeFrom,
  pairingLink,
  type PairingOffer,
  parsePairingOffer,
  SECRET_BYTES,
} from './pairing.ts'
export { cloudRequest, enrolmentRequest, relayChallenge } from './requests.ts'
export { keyringRecordHash } from './signed-record.ts'
