/** This computer as the place where terminals and agents run, and where folders are opened. */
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
export { newExecutionId } from './execution-id.ts'
export {
  type EnvironmentTag,
  executionListing,
  type ExecutionListing,
} from './execution-listing.ts'
