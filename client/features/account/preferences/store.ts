/**
 * The few choices that follow the person to every device. A change shows at once and stays on the
 * device until the cloud has it; whichever device's lists reach the cloud last win.
 */
import type { NotificationSetting } from '@zarvo/contracts/cloud/notification-settings'
import type { FolderPin } from '@zarvo/contracts/cloud/preference-lists'
import { onPageSeen } from '@zarvo/ui/page-seen'
import { defineStore } from 'pinia'
import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { cloudRecords } from '../cloud-records.ts'
import { useAccountStore } from '../store/index.ts'
import { keepLists, keptLists } from './kept.ts'
import { cleanLists, completeOrder, reorder, type PreferenceLists } from './lists.ts'

export const useAccountPreferencesStore = defineStore('accountPreferences', () => {
  const account = useAccountStore()
  const userId = () => account.account?.userId
  const lists = shallowRef(cleanLists({}))
  /** Raised by every change and by every other person: what began before is out of date. */
  let changes = 0
  let refreshing: Promise<void> | undefined
  let sending: Promise<void> | undefined

  function change(changed: Partial<PreferenceLists>): void {
    changes++
    lists.value = cleanLists({ ...lists.value, ...changed })
    keepLists(userId(), { lists: lists.value, pending: true })
    void send()
  }

  /** Sends the lists until the cloud has the latest. What could not be sent stays pending. */
  function send(): Promise<void> {
    sending ??= sendChanges(userId())
      .catch(() => undefined)
      .finally(() => (sending = undefined))
    return sending
  }

  async function sendChanges(sender: string | undefined): Promise<void> {
    const { accounts, preferences } = await cloudRecords()
    let sent: number
    do {
      sent = changes
      const current = lists.value
      const record = await preferences.findFirst()
      const accountId = record?.accountId ?? (await accounts.findFirst())?.id
      // The cloud answers whoever is signed in, and these lists are the sender's.
      if (accountId === undefined || userId() !== sender) return
      if (record) await preferences.update(accountId, current)
      else await preferences.insert({ accountId, ...current })
      if (userId() !== sender) return
      if (changes === sent) keepLists(sender, { lists: current, pending: false })
    } while (changes !== sent)
  }

  async function read(): Promise<void> {
    const reader = userId()
    if (reader === undefined) return
    // First, so that what is read cannot undo it.
    if (keptLists(reader)?.pending) return send()
    const seen = changes
    const { preferences } = await cloudRecords()
    const record = await preferences.findFirst()
    if (userId() !== reader || changes !== seen) return
    lists.value = cleanLists(record ?? {})
    keepLists(reader, { lists: lists.value, pending: false })
  }

  /** Takes up what other devices changed, after sending what waits here. Never fails. */
  async function refresh(): Promise<void> {
    refreshing ??= read()
      .catch(() => undefined)
      .finally(() => (refreshing = undefined))
    await Promise.all([refreshing, sending])
  }

  watch(
    userId,
    (person) => {
      changes++
      lists.value = keptLists(person)?.lists ?? cleanLists({})
      if (person !== undefined) void refresh()
    },
    { immediate: true },
  )

  onScopeDispose(onPageSeen(() => void refresh()))

  const order = computed(() => completeOrder(lists.value.activityOrder))

  return {
    activityOrder: computed(() => lists.value.activityOrder),
    hiddenActivities: computed(() => lists.value.hiddenActivities),
    folderPins: computed(() => lists.value.folderPins),
    notificationsOff: computed(() => lists.value.notificationsOff),
    refresh,

    /** Puts items into the person's order; those that it does not name keep theirs at the end. */
    arrange<Item>(items: readonly Item[], key: (item: Item) => string): Item[] {
      const place = (item: Item) => {
        const found = order.value.indexOf(key(item))
        return found < 0 ? order.value.length : found
      }
      return items.toSorted((one, other) => place(one) - place(other))
    },

    /** The person moved the activities that this device shows. */
    reorderActivities(shown: readonly string[]): void {
      const before = lists.value.activityOrder
      const activityOrder = reorder(before, shown)
      if (activityOrder.join('\n') !== before.join('\n')) change({ activityOrder })
    },

    setActivityVisible(id: string, visible: boolean): void {
      const hidden = lists.value.hiddenActivities
      if (hidden.includes(id) !== visible) return
      change({
        hiddenActivities: visible ? hidden.filter((other) => other !== id) : [...hidden, id],
      })
    },

    pinsOf: (environmentId: string): string[] =>
      lists.value.folderPins
        .filter((pin) => pin.environmentId === environmentId)
        .map(({ path }) => path),

    pinFolders(environmentId: string, paths: readonly string[]): void {
      const before = lists.value.folderPins
      const added = paths.map((path) => ({ environmentId, path }))
      const { folderPins } = cleanLists({ folderPins: [...before, ...added] })
      if (folderPins.length !== before.length) change({ folderPins })
    },

    unpinFolder(environmentId: string, path: string): void {
      const before = lists.value.folderPins
      const isOther = (pin: FolderPin) => pin.environmentId !== environmentId || pin.path !== path
      const folderPins = before.filter(isOther)
      if (folderPins.length !== before.length) change({ folderPins })
    },

    setNotification(setting: NotificationSetting, on: boolean): void {
      const off = lists.value.notificationsOff
      if (off.includes(setting) !== on) return
      change({
        notificationsOff: on ? off.filter((other) => other !== setting) : [...off, setting],
      })
    },
  }
})
