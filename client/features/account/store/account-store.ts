/**
 * The window's copy of the person's account. The local service is the authority: it holds the session,
 * carries out every command, and answers each with how the account stands.
 */
import { SignInError } from '@zarvo/contracts/cloud/profile'
import type {
  AccountAnswer,
  AccountCommand,
  AccountProfile,
  SyncStatus,
} from '@zarvo/contracts/daemon/account'
import { executionValue } from '@zarvo/contracts/daemon/execution-cause'
import { executionBridge, reloadEditor, sourceBridge } from '@zarvo/modules/daemon-bridge'
import { useUsageStore } from '@zarvo/modules/usage'
import { defineStore } from 'pinia'
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { pictureThumbnail } from '../pictures/index.ts'
import { keepAccountId, keptAccountId, ownAccountId } from './own-account.ts'
import type { SignInService } from './sign-in.ts'
import { createSyncCommands, isSyncing } from './sync.ts'

export const useAccountStore = defineStore('account', () => {
  const usage = useUsageStore()
  const account = shallowRef<AccountProfile>()
  const loaded = ref(false)
  const cloudOrigin = ref<string>()
  const signingIn = shallowRef<AccountAnswer['signingIn']>()
  const sync = shallowRef<SyncStatus>()
  const accountId = ref<string>()
  const thumbnail = ref<string>()
  const firstName = computed(() => account.value?.name.trim().split(/\s+/)[0] ?? '')
  const syncing = computed(() => isSyncing(sync.value))

  /**
   * Answers overtake each other. Each tells how the account stood at a moment, and what is known of a
   * later one stays: a read's moment is when it was sent, a command's is when it was answered.
   */
  let moment = 0
  let knownFrom = 0

  async function send(command: AccountCommand): Promise<AccountAnswer> {
    return executionValue(await sourceBridge().account(command))
  }

  function apply(answer: AccountAnswer, from: number): void {
    if (from >= knownFrom) {
      knownFrom = from
      const isBack = signingIn.value && !signingIn.value.failure
      if (isBack && !account.value && answer.account) usage.record('signed_in')
      account.value = answer.account
      loaded.value = true
      signingIn.value = answer.signingIn
      cloudOrigin.value = answer.cloud ?? cloudOrigin.value
    }
    // Of whoever is not signed in any more there is nothing to tell.
    if (!account.value) sync.value = undefined
    else if (answer.sync && answer.account?.userId === account.value.userId) keepSync(answer.sync)
  }

  function keepSync(status: SyncStatus): void {
    // Light answers leave the devices out.
    const devices = status.devices ?? (isSyncing(status) ? (sync.value?.devices ?? []) : undefined)
    // What a command asked for belongs to whoever asked.
    const answers = { exported: undefined, fetched: undefined, searched: undefined }
    sync.value = { ...status, ...answers, devices }
  }

  async function run(command: AccountCommand): Promise<AccountAnswer> {
    const answer = await send(command)
    apply(answer, ++moment)
    return answer
  }

  /** For the commands whose failure is a reason that the sign-in screen words. */
  async function attempt(command: AccountCommand): Promise<AccountAnswer> {
    const answer = await run(command)
    if (answer.failure) throw new SignInError(answer.failure)
    return answer
  }

  let loading: Promise<void> | undefined

  /** Reads the account once for all who ask; `force` reads it anew. */
  function load({ force = false } = {}): Promise<void> {
    if (loading && !force) return loading
    // Also while nobody is signed in: the person may come in through another window.
    follow()
    const from = ++moment
    const read = send({ type: 'status' }).then((answer) => apply(answer, from))
    loading = read
    read.catch(() => {
      if (loading === read) loading = undefined
    })
    return read
  }

  const syncCommands = createSyncCommands({
    isSignedIn: () => account.value !== undefined,
    async ask(command) {
      follow()
      const from = ++moment
      const answer = await send({ type: 'sync', sync: command })
      return { answer, keep: () => apply(answer, from) }
    },
  })

  let unfollow: (() => void) | undefined
  onScopeDispose(() => unfollow?.())

  /** Reads again what changes without this window's doing. */
  function follow(): void {
    unfollow ??= executionBridge().subscribe(({ type }) => {
      const isMissed = type === 'endpoint' && loaded.value && !account.value
      if (type === 'account' || isMissed) load({ force: true }).catch(() => undefined)
      else if (type === 'sync' || type === 'endpoint') void syncCommands.refreshSync()
      // Whatever is written may have to wait for the cloud.
      else if (type === 'content' && sync.value && sync.value.state !== 'preparing') {
        void syncCommands.refreshSync()
      }
    })
  }

  const signInService: SignInService = {
    get cloud() {
      return cloudOrigin.value
    },
    get pending() {
      return signingIn.value
    },
    async methods() {
      const { methods } = await run({ type: 'sign-in-methods' })
      return methods ?? { password: true, providers: [] }
    },
    async signIn(email, password) {
      await attempt({ type: 'sign-in', email, password })
      usage.record('signed_in')
    },
    async signUp(email, password, locale, challenge) {
      const person = { email, password, locale, ...(challenge && { challenge }) }
      const answer = await attempt({ type: 'sign-up', ...person })
      // The cloud of this computer lets the person in without a mail.
      if (answer.account) usage.record('signed_in')
    },
    async resendVerification(email, locale, challenge) {
      await attempt({ type: 'resend-verification', email, locale, ...(challenge && { challenge }) })
    },
    async resetPassword(email, locale, challenge) {
      const request = { email, locale, ...(challenge && { challenge }) }
      const { mail } = await attempt({ type: 'reset-password', ...request })
      return mail
    },
    async social(provider) {
      follow()
      const { authorizationUrl } = await run({ type: 'social-sign-in', provider })
      if (authorizationUrl) window.open(authorizationUrl, '_blank', 'noopener,noreferrer')
    },
    async cancelSocial() {
      await run({ type: 'social-sign-in-cancel' })
    },
  }

  /** Refused while changes of this device wait for the cloud, unless they may be lost here. */
  function signOut({ discardUnsent = false } = {}): Promise<AccountAnswer> {
    usage.record('signed_out')
    return run({ type: 'sign-out', ...(discardUnsent && { discardUnsent }) })
  }

  watch(
    () => account.value?.userId,
    async (userId) => {
      accountId.value = userId && keptAccountId(userId)
      if (!userId) return
      const own = await ownAccountId().catch(() => undefined)
      if (!own || account.value?.userId !== userId) return
      accountId.value = own
      keepAccountId(userId, own)
    },
    { immediate: true },
  )

  watch(
    () => account.value?.picture,
    async (picture) => {
      thumbnail.value = undefined
      if (!picture || !('OffscreenCanvas' in window)) return
      const small = await pictureThumbnail(picture).catch(() => undefined)
      if (account.value?.picture === picture) thumbnail.value = small
    },
    { immediate: true },
  )

  // Everything that the window shows belongs to the store that it began with.
  watch(
    () => sync.value?.storeId,
    (storeId, before) => {
      if (storeId && before && storeId !== before) reloadEditor()
    },
  )

  return {
    account,
    loaded,
    cloudOrigin,
    signingIn,
    accountId,
    /** The picture at the size of an icon. */
    thumbnail,
    firstName,
    sync,
    /** Whether this device's content syncs at all. */
    syncing,
    load,
    signInService,
    signOut,
    updateProfile: (name: string) => run({ type: 'update-profile', name }),
    /** Takes the encoded picture in base64. */
    setPicture: (picture: string) => run({ type: 'set-picture', picture }),
    removePicture: () => run({ type: 'remove-picture' }),
    ...syncCommands,
  }
})
