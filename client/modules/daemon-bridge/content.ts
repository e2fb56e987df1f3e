/** Content requests, through the desktop shell or the local web bridge. */
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import { serviceValue, type ServiceResult } from '@zarvo/contracts/daemon/execution-cause'

import { browserBridgeAsk } from './web-bridge.ts'

export interface ContentBridge {
  request(request: ContentRequest): Promise<unknown>
}

export function contentBridge(): ContentBridge {
  return window.zarvo?.content ?? { request: requestOverWeb }
}

async function requestOverWeb(request: ContentRequest): Promise<unknown> {
  const response = await browserBridgeAsk('content', request)
  if (!response.ok) {
    throw new Error(`Content service returned ${response.status}. Retry the retained operation.`)
  }
  return serviceValue((await response.json()) as ServiceResult)
}
