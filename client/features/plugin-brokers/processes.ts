/**
 * Programs that a plugin runs in the open folder. The service knows them by a scope, which lasts for one
 * run of the plugin and never reaches it: a plugin can only name programs that it started itself.
 */
import { jsonObject, onlyKeys } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import { serviceValue } from '@zarvo/contracts/daemon/execution-cause'
import type { SourceBridge } from '@zarvo/modules/daemon-bridge'
import { errorMessage } from '@zarvo/modules/errors'
import { jsonValue } from '@zarvo/plugin-sdk/json-value'
import type { Broker } from '../plugins/index.ts'
import { isNumber, isString } from './broker.ts'

/** The service ends the programs of whoever is silent for long. */
const HEARTBEAT_MS = 10_000
const OPTIONS = ['executable', 'args', 'input', 'pty', 'timeoutMs']

/** By request: whether these are the arguments beside the program's id, and what the service is told. */
const ABOUT_ONE: Record<string, (args: unknown[]) => object | undefined> = {
  read: (args) => (args.length === 0 ? {} : undefined),
  stop: (args) => (args.length === 0 ? {} : undefined),
  write: (args) => (args.length === 1 && isString(args[0]) ? { data: args[0] } : undefined),
  resize: (args) =>
    args.length === 2 && args.every(isNumber) ? { cols: args[0], rows: args[1] } : undefined,
}

export async function openPluginProcesses(
  { pluginProcess }: Pick<SourceBridge, 'pluginProcess'>,
  executables: readonly string[],
): Promise<Broker> {
  const scope = crypto.randomUUID()
  const ask = async (action: string, more: object = {}) =>
    jsonValue(serviceValue(await pluginProcess({ ...more, action, scope })) ?? null)
  await ask('open', { executables })

  /** Why no program can be reached any more. */
  let lost: string | undefined
  let beating: Promise<unknown> | undefined
  const heart = setInterval(() => {
    beating ??= ask('keepalive')
      .catch((failure: unknown) => {
        lost ??= errorMessage(failure)
        clearInterval(heart)
      })
      .finally(() => (beating = undefined))
  }, HEARTBEAT_MS)

  function requestFor(action: string, args: readonly unknown[]): object {
    const [first, ...rest] = args
    if (action === 'start') {
      const isStart =
        rest.length === 0 &&
        jsonObject(first) &&
        onlyKeys(first, OPTIONS) &&
        isOneOf(executables, first['executable'])
      if (!isStart) throw new Error('Undeclared executable or invalid process options.')
      return first
    }
    if (!isString(first)) throw new Error('Invalid process ID.')
    const more = ABOUT_ONE[action]?.(rest)
    if (!more) throw new Error('Invalid process request.')
    return { ...more, id: first }
  }

  return {
    async request(method, args) {
      if (lost !== undefined) throw new Error(lost)
      const action = method.slice(method.lastIndexOf('.') + 1)
      return ask(action, requestFor(action, args))
    },
    async dispose() {
      clearInterval(heart)
      lost ??= 'Plugin execution was revoked.'
      await ask('close').catch(() => undefined)
    },
  }
}
