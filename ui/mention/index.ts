export { fuzzyScore, isWordStart } from './fuzzy.ts'
export { default as MentionMenu } from './MentionMenu.vue'
export {
  accountMentionId,
  MENTION_KIND_ICONS,
  mentionPathFolder,
  mentionPeopleOptions,
  mentionResourceOptions,
  pluginPathImage,
  type MentionEntry,
  type MentionOption,
  type MentionPeopleTexts,
  type MentionPerson,
} from './options.ts'
export { rankMentionOptions } from './rank.ts'
export {
  FILE_ICONS_KEY,
  fileIconsPlugin,
  MENTION_KINDS_KEY,
  provideMentionKinds,
  useFileIcons,
  useMentionKinds,
  type FileIconSource,
  type MentionKindSource,
} from './sources.ts'
export { parseMentionTrigger, type MentionTrigger } from './trigger.ts'
