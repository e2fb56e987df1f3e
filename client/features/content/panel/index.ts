export { default as ContentPanel } from './ContentPanel.vue'
export { default as WelcomePage } from './WelcomePage.vue'
