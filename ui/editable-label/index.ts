export { default as EditableLabel } from './EditableLabel.vue'
