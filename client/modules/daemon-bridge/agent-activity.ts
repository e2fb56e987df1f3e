/**
 * What agents are doing, as the web bridge tells it. The newest snapshot of every Desk is kept,
 * so that a view that opens later knows at once what is going on.
 */
import { Listeners, tell } from '@zarvo/basics/listeners'
import { subscribeBridgeEvents } from './bridge-events.ts'
import type { AgentActivityEvent } from './desktop-bridge.ts'

const listeners = new Listeners<AgentActivityEvent>()
const snapshots = new Map<string, AgentActivityEvent>()
const projects = new Set<string>()
let stop: (() => void) | undefined

export function subscribeAgentActivity(listener: (event: AgentActivityEvent) => void): () => void {
  const leave = listeners.add(listener)
  for (const snapshot of snapshots.values()) tell(listener, snapshot)
  stop ??= subscribeBridgeEvents('agentActivity', (event) => receive(event as AgentActivityEvent), {
    disconnected: forgetAll,
  })
  return () => {
    leave()
    if (listeners.size > 0) return
    stop?.()
    stop = undefined
    snapshots.clear()
    projects.clear()
  }
}

function receive(event: AgentActivityEvent) {
  projects.add(event.project)
  if (event.type === 'reset') {
    for (const [key, snapshot] of snapshots) {
      if (snapshot.project === event.project) snapshots.delete(key)
    }
  } else {
    snapshots.set(JSON.stringify([event.project, event.workId]), event)
  }
  listeners.tell(event)
}

function forgetAll() {
  snapshots.clear()
  for (const project of projects) listeners.tell({ type: 'reset', project })
}
