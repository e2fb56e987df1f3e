import { jsonObject } from '@zarvo/contracts/daemon/content/identity'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'

/** Takes what looks like a content request; the service checks every field of it. */
export function parseContentRequest(value: unknown): ContentRequest {
  if (!jsonObject(value) || typeof value.method !== 'string') {
    throw new Error('Invalid content request.')
  }
  return value as ContentRequest
}
