/**
 * The cloud: people's accounts, their devices, and the content that these share. The local service
 * runs one embedded unless a setting names another; `main.ts` runs one as a program of its own.
 */

export { type Cloud, type CloudOptions, startCloud } from './start.ts'
export type { CloudSettings } from './settings.ts'
