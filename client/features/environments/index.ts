/** This computer as the place where terminals and agents run, and where folders are opened. */
import { defineAsyncComponent } from 'vue'

/**
 * Vue runs the loader when this component is first rendered, so its module stays out of what
 * importing this index loads at once. The default export of the loaded module becomes the
 * component.
 */
export const EnvironmentConnectionPanel = defineAsyncComponent(
  () => import('./connection/EnvironmentConnectionPanel.vue'),
)
export const RestartScreen = defineAsyncComponent(() => import('./connection/RestartScreen.vue'))
/**
 * Loaded on first render like the two above. A plain re-export, as used for the status components
 * below, would load the mainbar together with this index.
 */
export const EnvironmentsMainbar = defineAsyncComponent(
  () => import('./servers/EnvironmentsMainbar.vue'),
)
export { default as EnvironmentStatus } from './connection/EnvironmentStatus.vue'
export { default as EnvironmentStatusMark } from './connection/EnvironmentStatusMark.vue'
export {
  createEnvironmentNavigation,
  type EnvironmentNavigation,
} from './environment-navigation.ts'
export {
  type ConnectionDiagnostic,
  type EndpointBinding,
  type EnvironmentsStore,
  useEnvironmentsStore,
} from './environments.ts'
export { createLocalRestart } from './connection/local-restart.ts'
export { fromHome } from './files/paths.ts'
export { localServerFiles, type ServerFileAccess } from './files/server-files.ts'
export { newExecutionId } from './execution-id.ts'
export {
  type EnvironmentTag,
  executionListing,
  type ExecutionListing,
} from './execution-listing.ts'
