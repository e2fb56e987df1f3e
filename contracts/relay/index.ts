/** What devices, environments, the relay and the cloud agree on to reach each other. */

export * from './channel.ts'
export * from './messages.ts'
export * from './routes.ts'
export type { SignedRecord } from './signed-record.ts'
