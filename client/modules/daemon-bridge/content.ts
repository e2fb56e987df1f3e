/** Content requests, through the desktop shell or the local web bridge. */
import type { ContentAnswer } from '@zarvo/content-domain/answers'
import type { ContentMethod, ContentRequest } from '@zarvo/contracts/daemon/content/request'
import { serviceValue, type ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import { browserBridgeAsk, wordLostRequest } from './web-bridge.ts'

export interface ContentBridge {
  request<Method extends ContentMethod>(
    request: Extract<ContentRequest, { method: Method }>,
  ): Promise<ContentAnswer<Method>>
}

/** The service's answers are taken as they are: the window checks what it writes, not what it reads. */
export function contentBridge(): ContentBridge {
  return (window.zarvo?.content ?? { request: requestOverWeb }) as ContentBridge
}

async function requestOverWeb(request: ContentRequest): Promise<unknown> {
  const response = await browserBridgeAsk('content', request).catch(wordLostRequest)
  if (!response.ok) {
    throw new Error(`Content service returned ${response.status}. Retry the retained operation.`)
  }
  return serviceValue((await response.json()) as ServiceResult)
}
