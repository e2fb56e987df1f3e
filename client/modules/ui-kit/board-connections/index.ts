export { default as BoardConnections } from './BoardConnections.vue'
export type { ConnectionRoute, RoutedConnection, RouteSegment } from './routes.ts'
