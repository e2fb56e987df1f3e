export { default as TypedText } from './TypedText.vue'
export { useTypedText, type TypedTextOptions, type TypedTextState } from './use-typed-text.ts'
