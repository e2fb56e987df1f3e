/**
 * How the cloud's methods are declared. The window only asks the cloud to run them. The cloud puts its
 * logic into each controller's `domain` when it starts; until then every use fails loudly, so that a
 * missing rule never lets anything through.
 */

import { Allow, describeBackendMethods } from 'remult'

/** A method takes at most one record; `remult.call(Controller.method, undefined, record)` asks for it. */
type Method = (argument: never) => Promise<unknown>

/** `Served` is what clients may call; the cloud's logic may hold further rules beside it. */
export type CloudController<Served, Domain extends Served = Served> = Served & {
  new (): object
  domain?: Domain
}

interface MethodOptions {
  /** A method runs in one database transaction unless this says otherwise. */
  transactional?: false
}

/** What was asked for has no logic in this cloud; a later version may have it. */
export class MissingLogic extends Error {
  constructor(name: string) {
    super(`${name} server logic is not installed`)
  }
}

/** The logic in a slot, or the failure of a slot that is still empty. */
export function installed<Domain>(domain: Domain | undefined, name: string): Domain {
  if (!domain) throw new MissingLogic(name)
  return domain
}

/**
 * Declares the methods served at `/api/<prefix>/<method>`. `name` is what the failure of an empty slot
 * begins with.
 */
export function cloudController<
  Served extends Record<keyof Served, Method>,
  Domain extends Served = Served,
>(
  name: string,
  prefix: string,
  methods: Record<keyof Served & string, MethodOptions>,
): CloudController<Served, Domain> {
  const Controller = class {} as CloudController<Served, Domain>
  const served = Object.entries<MethodOptions>(methods)
  for (const [method] of served) {
    const run = async (argument: never) => {
      const domain = installed(Controller.domain, name)
      return domain[method as keyof Served](argument)
    }
    Object.defineProperty(Controller, method, { value: run, configurable: true, writable: true })
  }
  const options = served.map(([method, { transactional }]) => [
    method,
    { allowed: Allow.authenticated, apiPrefix: prefix, transactional },
  ])
  describeBackendMethods(Controller, Object.fromEntries(options))
  return Controller
}
