/** Components that several features of the client share and that know no feature. */
export * from './connection-picker/index.ts'
export * from './environment-tag/index.ts'
export * from './file-explorer/index.ts'
export * from './file-icons/index.ts'
export * from './runtime-inspector/index.ts'
export * from './sections/index.ts'
export * from './viewers/index.ts'
