export { default as BoardConnections } from './BoardConnections.vue'
export type { RoutedConnection } from './routes.ts'
