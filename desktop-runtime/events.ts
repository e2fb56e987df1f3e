import { EventEmitter } from 'node:events'

/**
 * A base class that emits exactly the events of one class of the desktop runtime, so that callers
 * are checked against the runtime's own listener types.
 */
export function emitterOf<Target extends { on: unknown; once: unknown; off: unknown }>() {
  return EventEmitter as unknown as new () => Pick<Target, 'on' | 'once' | 'off'> & {
    emit(event: string, ...args: unknown[]): boolean
  }
}

/** An event that a listener may prevent. */
export class PreventableEvent {
  defaultPrevented = false

  preventDefault = () => {
    this.defaultPrevented = true
  }
}
