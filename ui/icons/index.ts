export { default as EditorIcon } from './EditorIcon.vue'
export {
  filledGlyph,
  iconPathEntry,
  outlineGlyph,
  parseIconLines,
  type IconPath,
  type TablerGlyph,
} from './glyph.ts'
export { default as IconDrawing } from './IconDrawing.vue'
export { default as IconSaveView } from './IconSaveView.vue'
export { agentIconName, brandIconName, BRANDS, PRODUCT_ICONS } from './logos.ts'
export { PICKED_ICON_FALLBACKS } from './names.ts'
export {
  iconNameLabel,
  isEmojiIcon,
  pickedIconGlyph,
  TABLER_ICONS_KEY,
  useTablerIcons,
  type IconChoice,
  type PickedIconGlyph,
  type TablerIconLookup,
} from './picked.ts'
export { default as PickedIcon } from './PickedIcon.vue'
