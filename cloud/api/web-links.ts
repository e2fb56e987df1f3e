/*
 * Reads the preview of a web link for the account that is calling.
 */
import type { WebLinkMethods } from '@zarvo/contracts/cloud/web-links'
import { currentCall } from './call.ts'

export const webLinkLogic: WebLinkMethods = {
  async preview({ url }) {
    const { caller, cloud } = currentCall()
    return { preview: await cloud.previews.read(url, caller.accountId) }
  },
}
