export { default as WorkResourceGroup } from './WorkResourceGroup.vue'
export { default as WorkSectionList } from './WorkSectionList.vue'
