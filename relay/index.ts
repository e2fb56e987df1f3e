/**
 * The relay: carries the encrypted channels between people's devices and environments. It can read
 * none of them and keeps nothing. The local service runs one beside its own cloud; `main.ts` runs one
 * as a program of its own.
 */

export { type Relay, type RelayOptions, startRelay } from './start.ts'
