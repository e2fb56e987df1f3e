/** Components that several features of the client share and that know no feature. */
export * from './file-icons/index.ts'
