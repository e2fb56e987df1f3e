/** The steps of signing in and up, and what moves the person from one to the next. */
import type { AccountSignInFailure } from '@zarvo/contracts/cloud/profile'
import type { MailFile, SignInMethods } from '@zarvo/contracts/daemon/account'
import { remember, remembered } from '@zarvo/modules/device-memory'
import { errorMessage } from '@zarvo/modules/errors'
import { useLocale, useMessages } from '@zarvo/ui/messages'
import { computed, ref, shallowRef, watch } from 'vue'
import { accountMessages } from '../messages/index.ts'
import { signInFailure, type ChallengeToken, type SignInService } from '../store/index.ts'

export type SignInStep =
  | 'sign-in'
  | 'sign-up'
  | 'reset'
  | 'check-email'
  | 'reset-sent'
  /** The person is away at a provider's page. */
  | 'browser'

/** How this device signed in last: "password", or a provider. */
const LAST_WAY = 'zarvo:last-sign-in'

const SHORTEST_PASSWORD = 8

export interface SignInOptions {
  /** Makes the check on the screen fetch its next token. */
  renewChallenge(): void
  done(): void
}

export function useSignIn(service: SignInService, { renewChallenge, done }: SignInOptions) {
  const locale = useLocale()
  const messages = useMessages(accountMessages)

  const step = ref<SignInStep>('sign-in')
  /** Counts the steps that were gone to: each gets a form of its own. */
  const visit = ref(0)
  const email = ref('')
  const password = ref('')
  const address = computed(() => email.value.trim())
  const busy = ref(false)
  const error = ref('')
  const notice = ref('')
  /** The person tried to sign in before they confirmed their address. */
  const unverified = ref(false)
  /** No password was typed on the way to the check of the address. */
  const askPassword = ref(false)
  /** The mail with the link to a new password, or null for none, where this computer's cloud tells. */
  const mail = shallowRef<MailFile | null>()
  const methods = shallowRef<SignInMethods>({ password: true, providers: [] })
  const challenge = ref<ChallengeToken>()
  const lastWay = ref(remembered(LAST_WAY))

  const challenged = computed(() => ['sign-up', 'reset', 'check-email'].includes(step.value))
  const waitingFor = computed(() =>
    service.pending && !service.pending.failure ? service.pending.provider : undefined,
  )

  const ready = computed(() => {
    const checked = challenge.value !== undefined
    switch (step.value) {
      case 'sign-in':
      case 'check-email':
        return address.value !== '' && password.value !== ''
      case 'sign-up':
        return address.value !== '' && password.value.length >= SHORTEST_PASSWORD && checked
      case 'reset':
        return address.value !== '' && checked
      case 'reset-sent':
      case 'browser':
        return true
    }
  })

  function go(next: SignInStep): void {
    error.value = ''
    notice.value = ''
    challenge.value = undefined
    if (next === 'reset') password.value = ''
    if (next === 'check-email') askPassword.value = password.value === ''
    step.value = next
    visit.value++
  }

  function textOf(failure: AccountSignInFailure): string {
    const { emailTaken, failures } = messages.value.signIn
    // Of a new account only the cloud of this computer says so: somebody here has that address.
    const isTaken = step.value === 'sign-up' && failure === 'invalid-credentials'
    return isTaken ? emailTaken : failures[failure]
  }

  /** Runs a request, shows why it failed, and answers whether it succeeded. */
  async function run(request: () => Promise<void>): Promise<boolean> {
    busy.value = true
    error.value = ''
    notice.value = ''
    try {
      await request()
      return true
    } catch (reason) {
      const failure = signInFailure(reason)
      if (failure === 'email-not-verified') {
        unverified.value = true
        go('check-email')
      } else {
        error.value = failure ? textOf(failure) : errorMessage(reason) || textOf('unavailable')
      }
      return false
    } finally {
      busy.value = false
    }
  }

  /** A token is used up by any request that carried it. */
  function takeToken(): ChallengeToken {
    const token = challenge.value
    renewChallenge()
    return token
  }

  function rememberWay(way: string | undefined): void {
    lastWay.value = way
    remember(LAST_WAY, way)
  }

  async function signIn(): Promise<void> {
    if (!(await run(() => service.signIn(address.value, password.value)))) return
    rememberWay('password')
    done()
  }

  async function signUp(): Promise<void> {
    const token = takeToken()
    const request = () => service.signUp(address.value, password.value, locale.value, token)
    if (!(await run(request))) return
    unverified.value = false
    go('check-email')
  }

  async function sendReset(): Promise<void> {
    const token = takeToken()
    const request = async () => {
      mail.value = await service.resetPassword(address.value, locale.value, token)
    }
    if (await run(request)) go('reset-sent')
  }

  async function social(provider: string): Promise<void> {
    const before = lastWay.value
    // At once: a phone leaves for the provider before the request has ended.
    rememberWay(provider)
    const isAsked = await run(() => service.social(provider))
    if (!isAsked || service.pending?.failure) rememberWay(before)
  }

  async function resend(): Promise<void> {
    const token = takeToken()
    const request = () => service.resendVerification(address.value, locale.value, token)
    if (await run(request)) notice.value = messages.value.signIn.sentAgain
  }

  async function confirm(): Promise<void> {
    if (busy.value || !ready.value) return
    switch (step.value) {
      case 'sign-in':
      case 'check-email':
        return signIn()
      case 'sign-up':
        return signUp()
      case 'reset':
        return sendReset()
      case 'reset-sent':
        return go('sign-in')
      case 'browser':
        if (waitingFor.value) await social(waitingFor.value)
    }
  }

  async function back(): Promise<void> {
    if (busy.value || step.value === 'sign-in') return
    const left = visit.value
    if (step.value === 'browser') await run(() => service.cancelSocial())
    // The service's own word that nobody is waited for leads back as well.
    if (visit.value === left) go('sign-in')
  }

  watch(
    () => service.pending,
    (pending) => {
      if (pending?.failure) {
        go('sign-in')
        error.value = textOf(pending.failure)
        // Told once; the service forgets it.
        service.cancelSocial().catch(() => undefined)
      } else if (pending) {
        if (step.value !== 'browser') go('browser')
        error.value = ''
      } else if (step.value === 'browser') {
        go('sign-in')
      }
    },
    { immediate: true },
  )

  async function loadMethods(): Promise<void> {
    methods.value = await service.methods().catch(() => methods.value)
  }

  return {
    step,
    visit,
    email,
    password,
    address,
    busy,
    error,
    notice,
    unverified,
    askPassword,
    mail,
    methods,
    challenge,
    lastWay,
    challenged,
    waitingFor,
    ready,
    go,
    confirm,
    social,
    resend,
    back,
    loadMethods,
  }
}
