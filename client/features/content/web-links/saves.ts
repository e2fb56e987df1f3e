/**
 * Save to Desk: a plugin asks to keep a page as a web link, and the person chooses where to, or does
 * not. Whatever draws the dialog reads the request and answers it.
 */

import { defineStore } from 'pinia'
import { shallowRef } from 'vue'

export interface PageToSave {
  url: string
  title?: string
}

export const useWebLinkSavesStore = defineStore('web-link-saves', () => {
  /** The page that waits for the person. */
  const request = shallowRef<PageToSave & { answer: (saved: boolean) => void }>()
  const hosts = new Set<symbol>()

  /** Resolves with whether the person chose a place. A newer request takes the place of this one. */
  async function ask({ url, title }: PageToSave): Promise<boolean> {
    if (hosts.size === 0) throw new Error('Save to Desk is unavailable here.')
    answer(false)
    return new Promise((resolve) => {
      request.value = { url, title, answer: resolve }
    })
  }

  function answer(saved: boolean): void {
    const waiting = request.value
    request.value = undefined
    waiting?.answer(saved)
  }

  /** Says that a view draws the dialog. Answers how to say that it no longer does. */
  function host(): () => void {
    const key = Symbol('host')
    hosts.add(key)
    return () => {
      hosts.delete(key)
      if (hosts.size === 0) answer(false)
    }
  }

  return { request, ask, answer, host }
})
