export { default as ZarvoMascot } from './ZarvoMascot.vue'
