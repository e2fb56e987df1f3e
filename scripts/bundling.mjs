// What every bundle for Node has in common.

/** The framework packages choose their production builds by these conditions. */
export const nodeConditions = ['production', 'import', 'node', 'default']

/** Whether an import names an installed package: neither a path nor one of our workspaces. */
export function isInstalledPackage(id) {
  return /^[^./]/.test(id) && !id.startsWith('@zarvo/') && !/^[a-z]:[\\/]/i.test(id)
}
