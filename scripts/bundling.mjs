// What every bundle for Node has in common.

/** The framework packages choose their production builds by these conditions. */
export const nodeConditions = ['production', 'import', 'node', 'default']

/** Whether an import names an installed package: neither a path nor one of our workspaces. */
export function isInstalledPackage(id) {
  return /^[^./]/.test(id) && !id.startsWith('@zarvo/') && !/^[a-z]:[\\/]/i.test(id)
}

/** Packages that few requests need. They get files of their own, away from what every request reads. */
export const onDemand = [
  { name: 'documents', test: /\/node_modules\/(?:@lexical|lexical|lib0|node-diff3|yjs)\// },
  { name: 'calendars', test: /\/node_modules\/(?:rrule-temporal|temporal-polyfill)\// },
]

/** Leaves those files, and the runtime's own modules that few requests need, unread until used. */
export const readOnDemand = {
  name: 'read-on-demand',
  renderChunk(code) {
    const changed = code.replace(
      /= (require\("(?:[./a-z]*\/(?:documents|calendars)-[^"]+|node:(?:crypto|zlib))"\));$/gm,
      '= new Proxy({}, { get: (_, name) => $1[name] });',
    )
    // No line moved, so what leads back to the sources still does.
    return changed === code ? null : { code: changed, map: null }
  },
  /** The bundler may word its imports otherwise one day, and every request would pay for it. */
  generateBundle(_, bundle) {
    const chunks = Object.values(bundle).filter(({ type }) => type === 'chunk')
    const late = chunks.filter(({ name }) => onDemand.some((group) => group.name === name))
    for (const { fileName, name } of late) {
      const isLeft = (code) => code.includes(`${fileName.split('/').at(-1)}")[name]`)
      const eager = chunks.find(({ imports, code }) => imports.includes(fileName) && !isLeft(code))
      if (eager) this.error(`${eager.fileName} reads ${name} before they are needed.`)
    }
  },
}
