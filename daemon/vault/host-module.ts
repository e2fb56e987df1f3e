/** What windows ask of the vault. */

import { Refusal } from '@zarvo/basics/refusal'
import {
  parseVaultCommand,
  type VaultCommand,
  type VaultProtection,
} from '@zarvo/contracts/daemon/vault'
import type { Context } from '../base/context.ts'
import type { StartModule } from '../base/host-module.ts'
import { checked } from '../base/refusal.ts'
import { openVault } from './index.ts'
import { fetchKey } from './keychain.ts'

/**
 * The key is fetched before openVault runs, because openVault asks for the fetched key just once,
 * as it sets up its sealing. The protection is settled here too, and each answer repeats it.
 */
export function vaultModule(context: Context): StartModule {
  return async () => {
    const name = await fetchKey(context.system)
    const protection: VaultProtection =
      name === undefined ? { kind: 'file' } : { kind: 'keychain', name }
    const vault = context.use(openVault)

    // A command of type `list` matches no case, so it changes nothing and the handler goes
    // straight to the items.
    function act(command: VaultCommand) {
      switch (command.type) {
        case 'create':
          return vault.create(command.label, command.value)
        case 'replace':
          return vault.replace(command.id, command.value)
        case 'rename':
          return vault.rename(command.id, command.label)
        case 'remove':
          return vault.remove(command.id)
        case 'grant':
          throw new Refusal('This key cannot be lent to another program.')
      }
    }

    return {
      handlers: {
        vault({ argument }) {
          // A refusal leaves by throwing, so the items are read only after the change went through
          // and already show it.
          act(checked(parseVaultCommand, argument))
          return { items: vault.items(), protection }
        },
      },
    }
  }
}
