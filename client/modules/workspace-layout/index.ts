/** The terminals, agent panes and files of a window, how they are tiled, and what is kept of them. */
export {
  isTerminalTab,
  type PaneAgent,
  parseSavedPane,
  parseTerminalTabs,
  parseWorkLayout,
  type SavedPane,
  type SavedResource,
  type SavedTerminalTab,
  type WorkLayout,
} from './saved-layout.ts'
export {
  gridLayout,
  insertLayoutPane,
  type LayoutSide,
  layoutPanes,
  parseTerminalLayout,
  removeLayoutPane,
  splitLayout,
  type TerminalLayout,
  type TerminalLayoutNode,
} from './terminal-layout.ts'
export { createTerminalWorkspace, type TerminalWorkspace } from './terminal-workspace.ts'
export type {
  AgentLaunch,
  TerminalHandle,
  TerminalPane,
  TerminalTab,
  TerminalWorkspaceOptions,
} from './workspace-panes.ts'
