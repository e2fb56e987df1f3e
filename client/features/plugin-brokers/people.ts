import type { BrokerContent } from './content.ts'

/** Shares an item with somebody who is to hear of it, if the person wants that. */
export async function offerAccess(
  { workspaces }: BrokerContent,
  resourceId: string,
  accountId: string,
): Promise<'readable' | 'shared' | 'declined'> {
  const members = (await workspaces?.mentionable(resourceId)) ?? []
  const person = members.find((member) => member.accountId === accountId)
  if (!workspaces || !person) {
    throw new Error('Only members of the workspace can be mentioned.')
  }
  return person.reaches ? 'readable' : workspaces.offerAccess(resourceId, person)
}
