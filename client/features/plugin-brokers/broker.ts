/**
 * What all brokers have in common. A broker answers one family of requests for one run of a plugin. It
 * takes nothing that the plugin sends for granted, and fails with sentences for whoever wrote it.
 */
import { hasUnits } from '@zarvo/basics/text'
import { isWhole } from '@zarvo/basics/values'
import type { PLUGIN_METHODS, PluginMethod } from '@zarvo/plugin-sdk/worker-api'
import type { Permission } from '@zarvo/plugin-sdk/permissions'
import type { Broker, BrokerClient } from '../plugins/index.ts'

type Guard<Value> = (value: unknown) => value is Value

/** Carries out a request, or answers nothing when its arguments are none that it takes. */
type Method<Value> = (args: readonly unknown[]) => (() => Value | Promise<Value>) | undefined

/** A request with arguments of certain types; only optional ones may be left out. */
export function takes<Values extends readonly unknown[], Value>(
  guards: readonly [...{ [Place in keyof Values]: Guard<Values[Place]> }],
  answer: (...args: Values) => Value | Promise<Value>,
): Method<Value> {
  const fits = (args: readonly unknown[]): args is Values =>
    args.length <= guards.length && guards.every((guard, place) => guard(args[place]))
  return (args) => (fits(args) ? () => answer(...args) : undefined)
}

export const anything = (value: unknown): value is unknown => value !== undefined
export const isString = (value: unknown): value is string => typeof value === 'string'
export const isNumber = (value: unknown): value is number => typeof value === 'number'
export const isFlag = (value: unknown): value is boolean => typeof value === 'boolean'
export const isRevision = (value: unknown): value is number => isWhole(value, 1)
export const text = (most: number, least = 0) => {
  return (value: unknown): value is string => hasUnits(value, least, most)
}
export const optional = <Value>(guard: Guard<Value>) => {
  return (value: unknown): value is Value | undefined => value === undefined || guard(value)
}
export const orNull = <Value>(guard: Guard<Value>) => {
  return (value: unknown): value is Value | null => value === null || guard(value)
}

type Methods = typeof PLUGIN_METHODS
/** Plugins are told null where there is nothing to say. */
type Told<Value> = null extends Value ? Exclude<Value, null> | null | undefined | void : Value
type Answering<Family extends keyof Methods> = {
  [Name in keyof Methods[Family]]: Methods[Family][Name] extends PluginMethod<infer Call>
    ? Method<Told<ReturnType<Call>>>
    : never
}

export interface BrokerParts<Family extends keyof Methods> {
  /** Every request that plugins know of the family. */
  methods: Answering<Family>
  /** Said to a request that is none of these. */
  unsupported: string
  /** End what the broker follows. */
  endings?: readonly (() => unknown)[]
}

export function createBroker<Family extends keyof Methods>({
  methods,
  unsupported,
  endings = [],
}: BrokerParts<Family>): Broker {
  const known = methods as Record<string, Method<unknown>>
  let isDisposed = false
  return {
    async request(method, args) {
      if (isDisposed) throw new Error('Plugin runtime has been revoked.')
      const name = method.slice(method.lastIndexOf('.') + 1)
      const answer = Object.hasOwn(known, name) ? known[name]?.(args) : undefined
      if (!answer) throw new Error(unsupported)
      return answer()
    },
    dispose() {
      isDisposed = true
      for (const end of endings) end()
    },
  }
}

/** Some requests of a family need more than the family itself. */
export function checkPermission({ manifest }: BrokerClient, permission: Permission): void {
  if (!manifest.permissions.includes(permission)) {
    throw new Error(`Plugin does not declare ${permission}.`)
  }
}
