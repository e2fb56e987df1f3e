/**
 * What a terminal view stands on: the way to the terminals, and the queues that keep what is typed and
 * what is printed whole and in order over slow links.
 */
export { KeyboardEdits } from './keyboard-edits.ts'
export { TerminalInputQueue } from './input-queue.ts'
export { TerminalOutputQueue, type TerminalScreen } from './output-queue.ts'
export { terminalBridge } from './terminal-bridge.ts'
