export { default as PropertyField, type PropertyDefinition } from './PropertyField.vue'
