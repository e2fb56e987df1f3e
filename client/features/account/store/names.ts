import type { AccountProfile } from '@zarvo/contracts/daemon/account'

/** What a person is called: by the name, and without one by the address. */
export function displayName({ name, email }: Pick<AccountProfile, 'name' | 'email'>): string {
  return name.trim() || email
}
