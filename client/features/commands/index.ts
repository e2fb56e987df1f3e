/** The window's own actions, which whoever owns them offers here and the command palette lists. */
export { useCommandsStore, type CoreCommand, type ListedCommand } from './store.ts'
export { useCoreCommands } from './core-commands.ts'
