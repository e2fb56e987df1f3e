import { MAX_CONTENT_FILE_BYTES } from '@zarvo/contracts/daemon'
import { PLUGIN_VALUE_BYTES } from '@zarvo/plugin-sdk/json-value'

export const MEBIBYTE = 1024 * 1024
/** The largest file as text, and what is said about it. */
const MAX_ATTACHMENT_MESSAGE = 4 * Math.ceil(MAX_CONTENT_FILE_BYTES / 3) + PLUGIN_VALUE_BYTES

/** The most bytes that a plugin from elsewhere may send with a request. */
export function argumentBytes(method: unknown): number {
  if (method === 'agents.write') return 2 * MEBIBYTE
  return method === 'agents.attachFile' ? MAX_ATTACHMENT_MESSAGE : PLUGIN_VALUE_BYTES
}
