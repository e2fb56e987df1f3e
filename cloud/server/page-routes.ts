/** What a person's browser asks for: the pages behind mailed links, and the way back from a provider. */

import { createHmac } from 'node:crypto'
import type { IncomingHttpHeaders } from 'node:http'
import { browserLanguages, type Locale, resolveLocale } from '@zarvo/basics/locale'
import { SignInError } from '@zarvo/contracts/cloud/profile'
import type { MailLinks } from '../accounts/mail-links.ts'
import type { ProviderSignIn } from '../accounts/provider-sign-in.ts'
import { newSecret } from '../base/secrets.ts'
import { localeOf, textsIn } from '../base/texts.ts'
import type { Streams } from '../stores/streams.ts'
import { notePage, passwordPage } from './pages.ts'
import type { Answer, Routes } from './web-server.ts'

interface Services {
  mailLinks: MailLinks
  providerSignIn: ProviderSignIn
  streams: Streams
}

export function pageRoutes({ mailLinks, providerSignIn, streams }: Services): Routes {
  // Made anew whenever the routes are, and kept only in memory. A password page that was served
  // before a restart therefore holds another key than the one behind the proofs given after it.
  const key = newSecret()

  // Serves both the first visit and the retry after a refused password. It looks the secret up
  // each time, so a link that has stopped counting in between leads to the dead link page and not
  // to the form.
  async function askForPassword(fields: URLSearchParams, problem?: string): Promise<Answer> {
    const locale = localeOf(fields.get('locale'))
    const secret = secretIn(fields)
    const identity = await mailLinks.whosePassword(secret)
    if (!identity) return deadLink(fields)
    return passwordPage({ email: identity.email, secret, key, problem }, locale)
  }

  return {
    'GET /auth/verify': async ({ url: { searchParams: fields } }) => {
      if (!(await mailLinks.confirm(secretIn(fields)))) return deadLink(fields)
      const locale = localeOf(fields.get('locale'))
      const { confirmed, confirmedNote } = textsIn(locale)
      return notePage(confirmed, confirmedNote, locale)
    },

    /** Shows a page that it is still this cloud which answers. */
    'GET /auth/proof': ({ url }) => {
      const question = url.searchParams.get('question') ?? ''
      // The proof depends on the question and on `key`, which is not in the answer. A program that
      // does not know the key cannot work out the proof for a new question.
      return { json: { proof: createHmac('sha256', key).update(question).digest('base64') } }
    },

    'GET /auth/password': ({ url }) => askForPassword(url.searchParams),
    'POST /auth/password': async ({ body }) => {
      // A form sends its fields URL-encoded and not as JSON. The token and the locale have to come
      // back with the password, because the retry and the dead link page read them from these same
      // fields.
      const fields = new URLSearchParams(body)
      const locale = localeOf(fields.get('locale'))
      const texts = textsIn(locale)
      try {
        const identity = await mailLinks.setPassword(secretIn(fields), fields.get('password'))
        if (!identity) return deadLink(fields)
        // Reached only once the new password is set: a dead link or a refused password leaves the
        // person's streams alone.
        streams.hangUp(identity.subject)
        return notePage(texts.passwordSet, texts.passwordSetNote, locale)
      } catch (refusal) {
        // False for an error of another kind, which is then thrown on. The two length failures are
        // also the keys of their texts, so `password-too-short` finds the words that stand with
        // the form when it is shown again.
        const length = refusal instanceof SignInError && refusal.failure
        if (length !== 'password-too-short' && length !== 'password-too-long') throw refusal
        return askForPassword(fields, texts[length])
      }
    },

    'GET /auth/social/return': async ({ url, headers }) => {
      const onward = await providerSignIn.returned(url.searchParams)
      // The browser goes onward whenever there is an address for it. The page with status 400 is
      // only for a return that gives none.
      if (onward !== undefined) return { redirect: onward }
      const locale = localeOfBrowser(headers)
      const { signInExpired, signInExpiredNote } = textsIn(locale)
      return notePage(signInExpired, signInExpiredNote, locale, 400)
    },

    /** The last page of a sign-in with a provider, to which the waiting device sends the browser. */
    'GET /auth/social/done': ({ url: { searchParams: fields }, headers }) => {
      const locale = localeOfBrowser(headers)
      const texts = textsIn(locale)
      // Only the presence of `failure` counts: `?failure=` without a value also shows that the
      // person is not signed in.
      return fields.has('failure')
        ? notePage(texts.notSignedIn, texts.notSignedInNote, locale)
        : notePage(texts.signedIn, texts.signedInNote, locale)
    },
  }
}

/** Where nobody says what language Zarvo speaks, the browser's own has to do. */
function localeOfBrowser(headers: IncomingHttpHeaders): Locale {
  return resolveLocale(browserLanguages(headers['accept-language']))
}

function secretIn(fields: URLSearchParams): string {
  return fields.get('token') ?? ''
}

function deadLink(fields: URLSearchParams): Answer {
  // The language comes from the link or form itself, so this page speaks the same one as the page
  // that it stands in for.
  const locale = localeOf(fields.get('locale'))
  const texts = textsIn(locale)
  return notePage(texts.deadLink, texts.deadLinkNote, locale, 404)
}
