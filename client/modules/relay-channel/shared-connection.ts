/**
 * One channel for all tabs of a browser. They share the device's key, and an environment takes one
 * channel of a key. The tab that holds a lock leads: it has the channel, and the others ask through it.
 * A tab that the person sees takes the lead from one that they don't, since browsers hold up hidden
 * pages. Nothing fails by that: what was asked goes to the next leader, under the same ids.
 *
 * Whoever opens a shared connection closes it once it has ended for good, or it would keep the lead.
 */

import { tell } from '@zarvo/basics/listeners'
import { connectEnvironment, type ConnectOptions, REPLY_MS } from './connection.ts'
import { RelayChannelError } from './error.ts'
import { pageVisibility, type PageVisibility } from './page-visibility.ts'
import { randomId } from './random-id.ts'
import { ChannelState, type RelayConnection, type RelaySubscription } from './relay-connection.ts'
import { serveTabs, type TabService } from './serve-tabs.ts'
import { type TabMessage, tabMessage, unwire, wire } from './tab-messages.ts'

type Bus = Pick<BroadcastChannel, 'postMessage' | 'addEventListener' | 'close'>

export interface SharedOptions extends ConnectOptions {
  locks?: Pick<LockManager, 'request'>
  bus?: (name: string) => Bus
  connect?: (options: ConnectOptions) => RelayConnection
  visibility?: PageVisibility
}

/** How long the leader has to answer a tab that the person sees. */
const ANSWER_MS = 1000
/** The leader's own channel gives up first, and says so. */
const LATER_MS = 5000

type Timer = ReturnType<typeof setTimeout>

interface OwnRequest {
  id: string
  method: string
  params: unknown
  timer: Timer
  resolve(value: unknown): void
  reject(error: unknown): void
}

interface OwnSubscription {
  method: string
  params: unknown
  onEvent(data: unknown): void
  onEnd(error?: RelayChannelError): void
  onReply(value: unknown): void
  /** On this tab's own channel, while it leads. */
  inner?: RelaySubscription
}

export function sharedEnvironment(options: SharedOptions): RelayConnection {
  const {
    locks = globalThis.navigator?.locks,
    bus: openBus = globalThis.BroadcastChannel && ((name) => new BroadcastChannel(name)),
    connect = connectEnvironment,
    visibility = pageVisibility(),
    ...channel
  } = options
  if (!locks || !openBus) return connect(channel)

  const name = `zarvo-relay:${options.environmentId}`
  const tab = randomId()
  const bus = openBus(name)
  const state = new ChannelState()
  const requests = new Map<string, OwnRequest>()
  const subscriptions = new Map<string, OwnSubscription>()
  /** This tab's own channel, while it leads. */
  let leader: RelayConnection | undefined
  /** What it does for the others meanwhile. */
  let service: TabService | undefined
  /** The tab that leads, as far as this one has heard. */
  let known = ''
  let release: (() => void) | undefined
  let place: AbortController | undefined
  let isStealing = false
  let answer: Timer | undefined

  const post = (message: TabMessage) => bus.postMessage(message)

  // The lock

  function claim(steal: boolean) {
    if (state.finished || leader || (steal && isStealing)) return
    place?.abort()
    place = undefined
    const own = steal ? undefined : new AbortController()
    if (own) place = own
    else isStealing = true
    let isGranted = false
    const settled = () => {
      if (place === own) place = undefined
      if (steal) isStealing = false
    }
    const hold = () => {
      isGranted = true
      settled()
      if (state.finished) return undefined
      return new Promise<void>((resolve) => {
        release = resolve
        lead()
      })
    }
    locks!.request(name, own ? { signal: own.signal } : { steal: true }, hold).catch(() => {
      settled()
      if (!isGranted || state.finished) return
      // Another tab has taken the lead.
      demote()
      claim(false)
    })
  }

  function ask() {
    post({ type: 'hello', from: tab })
    clearTimeout(answer)
    if (!visibility.visible()) return
    answer = setTimeout(() => {
      if (!leader && visibility.visible()) claim(true)
    }, ANSWER_MS)
  }

  // Leading

  function lead() {
    clearTimeout(answer)
    const own = connect(channel)
    leader = own
    service = serveTabs(own, tab, post)
    known = tab
    own.onState((present, error) => {
      if (leader !== own) return
      announce('state', error)
      state.become(present, error)
    })
    for (const [rid, { id, method, params, timer, resolve, reject }] of requests) {
      clearTimeout(timer)
      requests.delete(rid)
      throughOwn(own, id, method, params).then(resolve, reject)
    }
    for (const [sid, subscription] of subscriptions) follow(own, sid, subscription)
    announce('leader')
    if (state.present !== own.state) state.become(own.state)
  }

  function announce(type: 'leader' | 'state', error?: RelayChannelError) {
    if (!leader) return
    const present = { state: leader.state, visible: visibility.visible() }
    post({ type, from: tab, ...present, ...(error && { error: wire(error) }) })
  }

  /** A request on this tab's channel. When the tab loses the lead, it goes on with the next leader. */
  async function throughOwn(
    own: RelayConnection,
    id: string,
    method: string,
    params: unknown,
  ): Promise<unknown> {
    try {
      return await own.request(method, params, { id })
    } catch (failure) {
      if (leader === own || state.finished) throw failure
      return request(method, params, { id })
    }
  }

  function follow(own: RelayConnection, sid: string, subscription: OwnSubscription) {
    const { method, params, onEvent, onEnd, onReply } = subscription
    try {
      subscription.inner = own.subscribe(method, params, onEvent, onEnd, onReply)
    } catch (failure) {
      subscriptions.delete(sid)
      tell(onEnd, unwire(wire(failure)))
    }
  }

  function demote() {
    const former = leader
    if (!former) return
    leader = undefined
    release = undefined
    known = ''
    // Cancelled first, so that none of them hears the end of the channel.
    for (const subscription of subscriptions.values()) {
      subscription.inner?.cancel()
      subscription.inner = undefined
    }
    service?.end()
    former.close()
    state.become('connecting')
    ask()
  }

  // Following

  function hear(message: TabMessage) {
    if ('to' in message && message.to !== tab) return
    if (message.type === 'leader' || message.type === 'state') hearLeader(message)
    else if (message.type === 'reply') {
      const own = requests.get(message.rid)
      requests.delete(message.rid)
      clearTimeout(own?.timer)
      if (message.ok) own?.resolve(message.value)
      else own?.reject(unwire(message.error))
    } else if (message.type === 'event') {
      const own = subscriptions.get(message.sid)
      if (own) tell(own.onEvent, message.data)
    } else if (message.type === 'answer') {
      const own = subscriptions.get(message.sid)
      if (own) tell(own.onReply, message.value)
    } else if (message.type === 'end') {
      const own = subscriptions.get(message.sid)
      if (own) tell(own.onEnd, message.error && unwire(message.error))
    }
  }

  function hearLeader(message: Extract<TabMessage, { type: 'leader' | 'state' }>) {
    const { type, from, state: present, visible, error } = message
    const isFresh = type === 'leader'
    if (isFresh) clearTimeout(answer)
    const isStuck = isFresh || present === 'offline' || present === 'connecting'
    if (!visible && isStuck && visibility.visible()) {
      claim(true)
      if (isFresh) return
    }
    state.become(present, error && unwire(error))
    if (!isFresh) return
    // Only now: what waits goes first, and whatever is asked later follows it.
    known = from
    for (const [rid, own] of requests) postRequest(rid, own)
    for (const [sid, own] of subscriptions) postSubscription(sid, own)
  }

  function postRequest(rid: string, { id, method, params }: OwnRequest) {
    const more = params !== undefined && { params }
    post({ type: 'request', from: tab, leader: known, rid, id, method, ...more })
  }

  function postSubscription(sid: string, { method, params }: OwnSubscription) {
    post({ type: 'subscribe', from: tab, sid, method, ...(params !== undefined && { params }) })
  }

  function request(
    method: string,
    params?: unknown,
    { id = randomId() }: { id?: string } = {},
  ): Promise<unknown> {
    if (state.finished) return Promise.reject(state.finished)
    if (leader) return throughOwn(leader, id, method, params)
    return new Promise((resolve, reject) => {
      const rid = randomId()
      const late = () => {
        requests.delete(rid)
        reject(new RelayChannelError('timeout'))
      }
      const timer = setTimeout(late, (options.timeoutMs ?? REPLY_MS) + LATER_MS)
      const own = { id, method, params, timer, resolve, reject }
      requests.set(rid, own)
      postRequest(rid, own)
    })
  }

  function close() {
    if (state.finished) return
    post({ type: 'bye', from: tab })
    const error = new RelayChannelError('closed')
    state.finished = error
    clearTimeout(answer)
    stopWatching()
    place?.abort()
    for (const { timer, reject } of requests.values()) {
      clearTimeout(timer)
      reject(error)
    }
    requests.clear()
    const former = leader
    leader = undefined
    for (const { inner, onEnd } of subscriptions.values()) {
      inner?.cancel()
      tell(onEnd, error)
    }
    service?.end()
    former?.close()
    release?.()
    bus.close()
    state.become('closed', error)
  }

  bus.addEventListener('message', ({ data }: MessageEvent<unknown>) => {
    const message = state.finished ? undefined : tabMessage(data)
    if (!message) return
    if (!leader) hear(message)
    else if (message.type === 'hello') announce('leader')
    else service?.hear(message)
  })
  const stopWatching = visibility.onChange(() => {
    if (!leader && visibility.visible()) ask()
  })
  claim(false)
  ask()

  return {
    get state() {
      return state.present
    },
    ready: state.ready,
    onState: state.onState,
    request,
    subscribe(method, params, onEvent, onEnd, onReply) {
      if (state.finished) throw state.finished
      const sid = randomId()
      const subscription: OwnSubscription = {
        method,
        params,
        onEvent,
        onEnd(error) {
          if (subscriptions.delete(sid) && onEnd) tell(onEnd, error)
        },
        onReply: (value) => onReply && tell(onReply, value),
      }
      subscriptions.set(sid, subscription)
      if (leader) follow(leader, sid, subscription)
      else postSubscription(sid, subscription)
      return {
        cancel() {
          if (!subscriptions.delete(sid)) return
          if (subscription.inner) subscription.inner.cancel()
          else post({ type: 'cancel', from: tab, sid })
        },
      }
    },
    close,
  }
}
