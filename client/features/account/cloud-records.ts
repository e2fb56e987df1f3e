/** The cloud's client and its records of the person, which load when they are first needed. */
export async function cloudRecords() {
  const [{ cloud }, { Account, AccountPreferences }] = await Promise.all([
    import('@zarvo/modules/cloud'),
    import('@zarvo/contracts/cloud/account'),
  ])
  const client = cloud.cloudClient()
  return { accounts: client.repo(Account), preferences: client.repo(AccountPreferences) }
}
