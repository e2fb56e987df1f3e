/**
 * The check that a person asks before the cloud mails somebody. Its widget runs on a page of the
 * cloud, which hands each token to the window around it. Without keys nothing is checked, and the
 * page says so.
 */

import { fieldsOf } from '@zarvo/basics/json'
import { CHALLENGE_RESET, isChallengeToken } from '@zarvo/contracts/cloud/challenge'
import { SignInError } from '@zarvo/contracts/cloud/profile'
import { escapeHtml, hashSource } from './pages.ts'
import type { Answer } from './web-server.ts'

export interface PersonCheckKeys {
  site: string
  secret: string
}

export interface PersonCheck {
  page(): Answer
  /** Fails unless the token shows that a person asked. */
  verify(token: unknown): Promise<void>
}

/** What all guarded requests do: have the cloud send an e-mail about an account. */
const ACTION = 'account-email'
const WIDGET = 'https://challenges.cloudflare.com'

/** The desktop's pages and those of the local web bridge. */
const WINDOWS = 'zarvo: http://127.0.0.1:* http://localhost:* http://*.localhost:*'

/** The phone has no window around the page and reads the state here. */
const TELL = `
function tell(state, token) {
  const message = { type: 'zarvo-challenge', state, token }
  window.zarvoChallenge = message
  if (parent !== window) parent.postMessage(message, '*')
}`

const OFF = `${TELL}
tell('off')
`

const ON = `${TELL}
const { searchParams } = new URL(location.href)
function start() {
  const widget = turnstile.render('main', {
    sitekey: document.documentElement.dataset.site,
    action: searchParams.get('action') ?? '',
    theme: searchParams.get('theme') === 'dark' ? 'dark' : 'light',
    size: 'flexible',
    callback: (token) => tell('ready', token),
    'expired-callback': () => tell('expired'),
    'error-callback': () => tell('error'),
  })
  addEventListener('message', ({ source, data }) => {
    if (source === parent && data?.type === '${CHALLENGE_RESET.type}') turnstile.reset(widget)
  })
}
`

const STYLE = 'body { margin: 0 }'

export function openPersonCheck(
  keys: PersonCheckKeys | undefined,
  fetch: typeof globalThis.fetch,
): PersonCheck {
  if (!keys) {
    const page = `<!doctype html><meta charset="utf-8"><title>Zarvo</title><script>${OFF}</script>`
    const policy = `default-src 'none'; script-src ${hashSource(OFF)}`
    return { page: () => ({ page, policy }), verify: async () => undefined }
  }

  const page = `<!doctype html>
<html data-site="${escapeHtml(keys.site)}">
<meta charset="utf-8">
<title>Zarvo</title>
<style>${STYLE}</style>
<main></main>
<script>${ON}</script>
<script src="${WIDGET}/turnstile/v0/api.js?render=explicit&onload=start" async defer></script>
</html>`
  const policy = [
    "default-src 'none'",
    `script-src ${hashSource(ON)} ${WIDGET}`,
    `style-src ${hashSource(STYLE)}`,
    `frame-src ${WIDGET}`,
    `frame-ancestors ${WINDOWS}`,
  ].join('; ')

  return {
    page: () => ({ page, policy }),
    async verify(token) {
      if (!isChallengeToken(token)) throw new SignInError('challenge-failed')
      const answer = await fetch(`${WIDGET}/turnstile/v0/siteverify`, {
        method: 'POST',
        body: new URLSearchParams({ secret: keys.secret, response: token }),
        signal: AbortSignal.timeout(10_000),
      }).catch(() => {
        throw new SignInError('unavailable')
      })
      const { success, action } = fieldsOf(await answer.json())
      if (success !== true || action !== ACTION) throw new SignInError('challenge-failed')
    },
  }
}
