/** The few pages that people see in their browser, after following a mailed link. */

import { createHash } from 'node:crypto'
import type { Locale } from '@zarvo/basics/locale'
import { textsIn } from '../base/texts.ts'
import type { Answer } from './web-server.ts'

const STYLE = `
:root {
  color-scheme: light dark;
  --back: light-dark(#f7f7f7, #181b22);
  --card: light-dark(#fff, #20252e);
  --text: light-dark(#313131, #e0e6ef);
  --soft: light-dark(#6a6a6a, #a9b4c4);
  --line: light-dark(#e3e3e3, #3a4453);
  --on-text: light-dark(#fff, #181b22);
  --wrong: light-dark(#c3221f, #ff8b8b);
}
* { box-sizing: border-box; }
body {
  display: grid;
  min-height: 100dvh;
  margin: 0;
  padding: 24px;
  place-items: center;
  background: var(--back);
  color: var(--text);
  font: 15px/1.5 Inter, ui-sans-serif, system-ui, sans-serif;
}
main {
  width: min(100%, 380px);
  padding: 32px;
  border: 1px solid var(--line);
  border-radius: 14px;
  background: var(--card);
  box-shadow: 0 8px 24px #0000000d, 0 1px 2px #0000000a;
}
.name { margin: 0 0 24px; color: var(--soft); font-weight: 600; }
h1 { margin: 0; font-size: 20px; line-height: 1.3; text-wrap: balance; }
p { margin: 8px 0 0; color: var(--soft); overflow-wrap: anywhere; }
label { display: block; margin: 24px 0 6px; font-size: 13px; font-weight: 500; }
input, button { width: 100%; height: 40px; border-radius: 8px; font: inherit; }
input { padding: 0 12px; border: 1px solid var(--line); background: transparent; color: inherit; }
button {
  margin-top: 16px;
  border: 0;
  background: var(--text);
  color: var(--on-text);
  font-weight: 500;
  cursor: pointer;
}
:is(input, button):focus-visible { outline: 2px solid var(--soft); outline-offset: 2px; }
input:focus-visible { outline-offset: -1px; }
[role='alert'] { color: var(--wrong); font-size: 13px; }
`

/**
 * Once the cloud of a computer has ended, any program there can take its port. What was typed is
 * therefore sent only to who knows the key that came with the page. Where the browser has no means to
 * check that, the cloud is elsewhere and a certificate stands for it.
 */
const SEND_TO_CLOUD_ALONE = `
const form = document.querySelector('form')
const bytes = (text) => new TextEncoder().encode(text)
async function isCloud() {
  const question = crypto.randomUUID()
  const hash = { name: 'HMAC', hash: 'SHA-256' }
  const key = await crypto.subtle.importKey('raw', bytes(form.dataset.key), hash, false, ['verify'])
  const response = await fetch('/auth/proof?question=' + question, { redirect: 'error' })
  const { proof } = await response.json()
  const signature = Uint8Array.from(atob(proof), (sign) => sign.charCodeAt(0))
  return crypto.subtle.verify('HMAC', key, signature, bytes(question))
}
form.addEventListener('submit', async (event) => {
  if (!crypto.subtle) return
  event.preventDefault()
  if (await isCloud().catch(() => false)) form.submit()
  else document.querySelector('[data-closed]').hidden = false
})
`

const POLICY = [
  "default-src 'none'",
  `style-src ${hashSource(STYLE)}`,
  `script-src ${hashSource(SEND_TO_CLOUD_ALONE)}`,
  "connect-src 'self'",
  "form-action 'self'",
  "frame-ancestors 'none'",
  "base-uri 'none'",
].join('; ')

/** How a policy names one inline script or style. */
export function hashSource(text: string): string {
  return `'sha256-${createHash('sha256').update(text).digest('base64')}'`
}

export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)
}

/** A page that says one thing. */
export function notePage(title: string, note: string, locale: Locale, status = 200): Answer {
  return page(title, `<p>${escapeHtml(note)}</p>`, locale, status)
}

interface PasswordQuestion {
  email: string
  /** Of the link that was followed. */
  secret: string
  /** By which the page knows the cloud again. */
  key: string
  /** What was wrong with the last password. */
  problem?: string
}

/** Asks for a new password. */
export function passwordPage(
  { email, secret, key, problem }: PasswordQuestion,
  locale: Locale,
): Answer {
  const texts = textsIn(locale)
  const form = `
<p>${escapeHtml(texts.newPasswordFor(email))}</p>
<form method="post" action="/auth/password" data-key="${key}">
<input type="hidden" name="token" value="${escapeHtml(secret)}">
<input type="hidden" name="locale" value="${locale}">
<input type="email" name="email" value="${escapeHtml(email)}" autocomplete="username" hidden>
<label for="password">${texts.password}</label>
<input id="password" name="password" type="password" autocomplete="new-password" minlength="8" maxlength="128" required autofocus>
${problem === undefined ? '' : `<p role="alert">${escapeHtml(problem)}</p>`}
<p role="alert" data-closed hidden>${escapeHtml(texts.closed)}</p>
<button>${texts.setPassword}</button>
</form>
<script>${SEND_TO_CLOUD_ALONE}</script>`
  return page(texts.newPassword, form, locale, problem === undefined ? 200 : 400)
}

function page(title: string, content: string, locale: Locale, status: number): Answer {
  const heading = escapeHtml(title)
  const html = `<!doctype html>
<html lang="${locale}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${heading} · Zarvo</title>
<style>${STYLE}</style>
<main>
<p class="name">Zarvo</p>
<h1>${heading}</h1>
${content}
</main>
</html>`
  return { status, page: html, policy: POLICY }
}
