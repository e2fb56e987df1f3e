/** What the navigation asks of the page's bridges. */
import type { ExecutionBridge, SourceBridge } from '@zarvo/modules/daemon-bridge'

export type ExecutionRequests = Pick<ExecutionBridge, 'request'>
export type ExecutionEvents = Partial<Pick<ExecutionBridge, 'subscribe'>>
export type RuntimeBridge = Pick<SourceBridge, 'openExecutionEnvironment' | 'openProject'>
