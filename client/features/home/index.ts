/** Home: the day, what changed last, and the person's Desks. */
export { default as HomeView } from './HomeView.vue'
