export { default as WebLinkCard, type WebLinkEmbed } from './WebLinkCard.vue'
