import { executionId } from '@zarvo/contracts/daemon'

/** For a session or terminal that is about to be saved. */
export const newExecutionId = (): string => executionId(crypto.randomUUID())
