import type { SyncStatus } from '@zarvo/contracts/daemon/account'

/** How much of this device is not in the cloud yet, in the personal store and in workspaces. */
export function unsentChanges(status: SyncStatus | undefined): number {
  if (!status) return 0
  const copies = (status.workspaces ?? []).map(({ pending, attention }) => pending + attention)
  return copies.reduce((sum, count) => sum + count, status.pending + status.attention.length)
}
