export { useContentMentionKinds } from './kinds.ts'
export { useMentionOptions } from './options.ts'
