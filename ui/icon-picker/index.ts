export {
  emojiCategories,
  emojiKey,
  emojiName,
  searchEmojiCategories,
  type EmojiCategory,
  type EmojiEntry,
} from './emoji.ts'
export { default as EmojiPicker } from './EmojiPicker.vue'
export { searchTablerIcons } from './icon-search.ts'
export { default as IconPicker } from './IconPicker.vue'
export { compositionPlugin, tablerIconsPlugin } from './plugins.ts'
export { loadTablerFilled, loadTablerPaths, tablerIcon, tablerIcons } from './tabler.ts'
export { default as TablerIconPicker } from './TablerIconPicker.vue'
