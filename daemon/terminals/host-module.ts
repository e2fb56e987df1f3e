/** What windows ask of terminals, and which of their views follow one. */

import { Refusal } from '@zarvo/basics/refusal'
import type { TerminalSubscription } from '@zarvo/contracts/daemon/terminals'
import type { Context } from '../base/context.ts'
import type { FolderCall, StartModule } from '../base/host-module.ts'
import { openLaunch } from '../launch/index.ts'
import { terminalChannel } from './channel.ts'
import { openTerminals } from './index.ts'
import { shellProfiles } from './profiles.ts'
import * as request from './requests.ts'
import type { Terminal } from './terminal.ts'
import type { Viewer } from './viewer.ts'

/** A view that follows a terminal. All pages in ordinary browsers are one client. */
interface Subscription {
  terminal: Terminal
  viewer: Viewer
  /**
   * Requests are matched against this, so a subscription id works only for the client that made
   * it.
   */
  client: string
  folderId: string
}

/**
 * The map of subscriptions is shared by the handlers below and says who follows what. Three
 * lookups build on one another: find answers undefined when nothing fits, get refuses instead, and
 * controlled also demands the current lease. A handler picks the one that suits what a late
 * request should lead to.
 */
export function terminalsModule(context: Context): StartModule {
  return (listeners) => {
    const launch = context.use(openLaunch)
    const terminals = context.use(openTerminals)
    const subscriptions = new Map<string, Subscription>()
    const channel = terminalChannel(context)

    /** The subscription of a request, when it has one that is its client's. */
    function find({ client, argument }: FolderCall): Subscription | undefined {
      const { id, subscriptionId } = request.subscriptionIn(argument)
      const found = subscriptions.get(subscriptionId)
      // A known subscription id with another client or another terminal counts the same as an
      // unknown one.
      return found?.client === client && found.terminal.id === id ? found : undefined
    }

    function get(call: FolderCall): Subscription {
      const found = find(call)
      if (found) return found
      throw new Refusal('This view does not follow the terminal any more.')
    }

    /** The subscription of a request that only who controls the terminal may make. */
    function controlled(call: FolderCall): Subscription {
      const found = get(call)
      // Control is held by the viewer, not by the client, so two views in one window compete for
      // it like strangers.
      found.terminal.control.check(found.viewer, request.leaseIn(call.argument))
      return found
    }

    function end(subscriptionId: string) {
      const found = subscriptions.get(subscriptionId)
      // Unknown ids pass through without effect, so ending twice does no harm.
      subscriptions.delete(subscriptionId)
      found?.terminal.unfollow(found.viewer)
    }

    function subscribe({ argument, client, target }: FolderCall) {
      const subscription: TerminalSubscription = request.subscriptionIn(argument)
      const { id, subscriptionId } = subscription
      // A second entry under this id would replace the first, whose viewer could then no longer be
      // found to unfollow it.
      if (subscriptions.has(subscriptionId)) throw new Refusal('Duplicate terminal subscription.')
      const send = (event: object) =>
        listeners.tell({ type: 'terminal', event: { ...subscription, ...event } }, { client })
      const terminal = terminals.find(id)
      // Refused, the view would try again without end.
      if (!terminal) return send({ type: 'unavailable' })
      // The terminal is followed before the entry is stored, so a failure there leaves nothing
      // behind in the map.
      subscriptions.set(subscriptionId, {
        terminal,
        viewer: terminal.follow(send),
        client,
        folderId: target.workspace.daemonFolderId,
      })
    }

    return {
      handlers: {
        terminalProfiles: () => shellProfiles(launch),
        terminalList: () => terminals.list(),
        terminalCreate: ({ argument, target }) =>
          terminals.create(request.creationIn(argument, target.project)),
        terminalSubscribe: subscribe,
        terminalDetach(call) {
          // A view may detach after its subscription has already ended, so that is no failure.
          if (find(call)) end(request.subscriptionIn(call.argument).subscriptionId)
        },
        terminalAcquire(call) {
          const { terminal, viewer } = get(call)
          // An ended terminal gives null. Undefined means that another view holds control at the
          // moment.
          return terminal.ended ? null : terminal.control.acquire(viewer)
        },
        terminalRenew(call) {
          const { terminal, viewer } = controlled(call)
          // The check has passed, so the viewer is the holder: acquire keeps the lease id and only
          // moves its end.
          return terminal.control.acquire(viewer)
        },
        terminalRelease(call) {
          const found = find(call)
          found?.terminal.control.release(found.viewer)
        },
        terminalWrite: (call) => controlled(call).terminal.write(request.inputIn(call.argument)),
        terminalResize: (call) => controlled(call).terminal.resize(request.sizeIn(call.argument)),
        // Without a subscription the argument is not even read, so a late acknowledgement is
        // dropped silently.
        terminalAcknowledge: (call) =>
          find(call)?.viewer.acknowledge(request.deliveryIn(call.argument)),
        // Needs neither a subscription nor a lease: a terminal can be ended by a window that does
        // not show it.
        terminalTerminate: ({ argument }) => terminals.remove(request.terminalIn(argument)),
      },
      channel: channel.methods,
      // Ended terminals stay listed but do not count: of three with one ended, this tells 2.
      activity: () => ({ terminals: terminals.list().filter(({ running }) => running).length }),
      attached(_client, target) {
        // The profile of the person's shell may take seconds, and the first terminal is opened soon.
        if (target.environment) void launch.environment()
      },
      released(client, folderId) {
        for (const [id, subscription] of subscriptions) {
          // Without a folder, all subscriptions of the client end. Removing entries while walking
          // over a Map is allowed.
          const isLeft = folderId === undefined || subscription.folderId === folderId
          if (subscription.client === client && isLeft) end(id)
        }
      },
      async close() {
        await Promise.all([terminals.removeAll(), channel.close()])
      },
    }
  }
}
