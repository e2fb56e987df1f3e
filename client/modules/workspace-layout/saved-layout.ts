/**
 * What is kept of a workspace of terminals, and its checks: one wrong entry refuses the whole record.
 * What runs in a pane, and the token of an agent, are never kept.
 */
import { jsonObject, legacyOpenCodeSessionId, validAgentSessionId } from '@zarvo/contracts/daemon'
import { isPaneKey, isWeight, MAX_VIEW_PANES } from './terminal-layout.ts'
import { parseTerminalLayout, splitLayout, type TerminalLayout } from './terminal-layout.ts'

export const MAX_VIEWS = 8
export const MAX_NAME = 80
const MAX_PROFILE = 1000

/** The agent session that a pane runs. */
export interface PaneAgent {
  sessionId: string
  providerName: string
  title: string
  directory: string
}

/**
 * One shape serves terminals, agents and files. A pane with `file` may have no `agent`, `profile`
 * or `runtimeId`.
 */
export interface SavedPane {
  id: string
  name: string
  /** The terminal profile that the pane starts with. */
  profile?: string
  weight: number
  /** The process that ran in the pane last. */
  runtimeId?: string
  directory?: string
  /** The path of the file that the pane shows, in place of a terminal. */
  file?: string
  agent?: PaneAgent
}

export interface SavedTerminalTab {
  id: string
  title: string
  stacked: boolean
  /**
   * The id of one of the panes, or an empty text when there are none.
   */
  activeId: string
  gridColumns?: 2 | 3 | 4
  layout: TerminalLayout
  panes: SavedPane[]
}

/** A terminal or an agent's pane, which is kept once and may be shown in one view. */
export type SavedResource = Omit<SavedPane, 'weight' | 'file'>

export interface WorkLayout {
  resources: SavedResource[]
  /**
   * A pane is either a reference to a resource or a file kept whole in its view.
   */
  views: (Omit<SavedTerminalTab, 'panes'> & { panes: ({ resourceId: string } | SavedPane)[] })[]
}

/**
 * One folder or several. Without roots a file may lie anywhere, while an empty list admits no
 * file.
 */
export type Roots = string | readonly string[]

/**
 * Accepts `terminal` alone or with a suffix of 16 to 80 letters, digits and hyphens;
 * `terminal:short` fails.
 */
export function isTerminalTab(id: string): boolean {
  return /^terminal(?::[A-Za-z0-9-]{16,80})?$/.test(id)
}

export const isWindowsPath = (path: string) => /^(?:[A-Za-z]:\\|\\\\)/.test(path)
/**
 * Backslashes are replaced only in Windows paths, because elsewhere one may be part of a file's
 * name.
 */
const slashed = (path: string) => (isWindowsPath(path) ? path.replaceAll('\\', '/') : path)

/** Whether a file lies in a folder, by its path alone. */
export function isFileIn(file: string, root: string): boolean {
  // Ends the folder in exactly one slash. `/home/ada` becomes `/home/ada/`, which
  // `/home/adam/notes.md` does not start with.
  const folder = slashed(root).replace(/\/?$/, '/')
  const path = slashed(file)
  if (!path.startsWith(folder)) return false
  // `/home/ada/../bob/notes.md` passes the prefix test and fails here on `..`. The empty segment
  // also rules out the folder itself and doubled slashes.
  const rest = path.slice(folder.length).split('/')
  return rest.every((segment) => segment !== '' && segment !== '.' && segment !== '..')
}

const isText = (value: unknown, limit = Infinity): value is string =>
  typeof value === 'string' && value.length <= limit

/**
 * Gives undefined for a wrong agent instead of throwing; `parseSavedPane` turns that into its own
 * error.
 */
function paneAgent(value: unknown): PaneAgent | undefined {
  if (!jsonObject(value)) return undefined
  const { sessionId, title, directory } = value
  const isLegacy = legacyOpenCodeSessionId(sessionId)
  // Only sessions with an old id may lack a provider name. With any other id the missing name
  // fails the text check below.
  const providerName = value['providerName'] ?? (isLegacy ? 'OpenCode' : undefined)
  const isKnown = isLegacy || validAgentSessionId(sessionId)
  return isKnown && isText(providerName) && isText(title) && isText(directory)
    ? { sessionId, providerName, title, directory }
    : undefined
}

/**
 * Reads one pane or throws. A value that is no object is treated as an empty one and fails on its
 * missing id.
 */
export function parseSavedPane(value: unknown, roots?: Roots): SavedPane {
  const pane = jsonObject(value) ? value : {}
  const { id, name, weight, runtimeId, file, directory, profile } = pane
  const folders = roots === undefined || typeof roots !== 'string' ? roots : [roots]
  const agent = pane['agent'] === undefined ? undefined : paneAgent(pane['agent'])

  const isFile = file !== undefined
  // Worked out for terminals too, but it counts only when `file` is present. An empty path is
  // refused here because `savedPane` would drop it and leave a terminal.
  const isFileRight =
    isText(file) &&
    file !== '' &&
    pane['agent'] === undefined &&
    profile === undefined &&
    runtimeId === undefined &&
    (folders === undefined || folders.some((folder) => isFileIn(file, folder)))
  // Slashes are unified for the test alone; the directory is kept as written. `C:\Users\ada`
  // passes as `C:/Users/ada`, while `~/notes` and `notes` do not start at a root.
  const isDirectoryRight =
    isText(directory) && /^(?:[A-Za-z]:)?\//.test(directory.replaceAll('\\', '/'))

  if (
    !isPaneKey(id) ||
    !isText(name, MAX_NAME) ||
    !isWeight(weight) ||
    (runtimeId !== undefined && !isPaneKey(runtimeId)) ||
    (isFile && !isFileRight) ||
    (directory !== undefined && !isDirectoryRight) ||
    (profile !== undefined && !isText(profile, MAX_PROFILE)) ||
    (pane['agent'] !== undefined && !agent)
  ) {
    throw new Error('Invalid terminal pane')
  }
  // Passing through `savedPane` leaves unknown fields behind, such as a token or a status.
  return savedPane({
    id,
    name,
    profile,
    weight,
    runtimeId,
    directory: directory as string | undefined,
    file: file as string | undefined,
    agent,
  })
}

/** A pane as it is kept, whatever else is known of it. */
export function savedPane(pane: SavedPane): SavedPane {
  // Absent optional fields get no key at all. An empty `profile` is kept, since it is compared
  // with undefined, whereas an empty `runtimeId`, `directory` or `file` is left out. The agent is
  // copied, so the result does not share that object.
  const { id, name, profile, weight, runtimeId, directory, file, agent } = pane
  return {
    id,
    name,
    ...(profile !== undefined && { profile }),
    weight,
    ...(runtimeId && { runtimeId }),
    ...(directory && { directory }),
    ...(file && { file }),
    ...(agent && { agent: { ...agent } }),
  }
}

/**
 * Checks views whose panes are written out in full. `parseWorkLayout` calls it after replacing its
 * references with the panes they mean.
 */
export function parseTerminalTabs(value: unknown, roots?: Roots): SavedTerminalTab[] {
  if (!Array.isArray(value) || value.length > MAX_VIEWS) throw new Error('Invalid terminal tabs')
  // Holds the ids of views and panes together, across all views. A pane therefore cannot appear in
  // two views or share an id with a view read before it.
  const ids = new Set<string>()
  return value.map((tab: unknown) => {
    const fields = jsonObject(tab) ? tab : {}
    const { id, title, stacked, activeId, gridColumns } = fields
    if (
      !isText(id) ||
      !isTerminalTab(id) ||
      ids.has(id) ||
      !isText(title, MAX_NAME) ||
      title.trim() === '' ||
      typeof stacked !== 'boolean' ||
      !Array.isArray(fields['panes']) ||
      fields['panes'].length > MAX_VIEW_PANES
    ) {
      throw new Error('Invalid terminal tab')
    }
    ids.add(id)
    const panes = fields['panes'].map((saved: unknown) => {
      const pane = parseSavedPane(saved, roots)
      if (ids.has(pane.id)) throw new Error('Duplicate view pane')
      ids.add(pane.id)
      return pane
    })
    const paneIds = panes.map((pane) => pane.id)
    // A view without panes must have an empty `activeId`; otherwise it must name one of its own
    // panes.
    const isActiveRight = panes.length === 0 ? activeId === '' : paneIds.includes(String(activeId))
    if (!isText(activeId) || !isActiveRight) throw new Error('Invalid active terminal')
    if (gridColumns !== undefined && ![2, 3, 4].includes(Number(gridColumns))) {
      throw new Error('Invalid terminal grid')
    }
    // Without a layout, the panes are split in one direction by their weights. Only undefined
    // counts as missing: null goes to the parser and is refused.
    const layout =
      fields['layout'] === undefined
        ? splitLayout(
            stacked ? 'column' : 'row',
            paneIds.map((pane) => ({ pane })),
            panes.map(({ weight }) => weight),
          )
        : parseTerminalLayout(fields['layout'], paneIds)
    return {
      id,
      title: title.trim(),
      stacked,
      activeId,
      panes,
      layout,
      ...(gridColumns !== undefined && { gridColumns: gridColumns as 2 | 3 | 4 }),
    }
  })
}

/**
 * Reads the resources first, puts them in place of the references in the views, has the result
 * checked as tabs, and then turns those panes back into references. Any error on the way refuses
 * the whole layout.
 */
export function parseWorkLayout(value: unknown, roots?: Roots): WorkLayout {
  const fields = jsonObject(value) ? value : {}
  const { resources: savedResources, views: savedViews } = fields
  if (!Array.isArray(savedResources) || !Array.isArray(savedViews)) {
    throw new Error('Invalid Desk layout')
  }

  // A map finds resources by id and also keeps their order for the result.
  const resources = new Map<string, SavedPane>()
  for (const resource of savedResources as unknown[]) {
    // The mere presence of a `file` key is refused, even with an empty value.
    if (!jsonObject(resource) || 'file' in resource || resources.has(String(resource['id']))) {
      throw new Error('Invalid Desk resource')
    }
    // A resource has no weight of its own, but the pane check demands one. The 1 also sets its
    // share when a view has no layout, and it is removed again at the end.
    const pane = parseSavedPane({ ...resource, weight: 1 })
    resources.set(pane.id, pane)
  }

  // This pass comes before the cast below, which relies on every view having a list of objects as
  // its panes.
  for (const view of savedViews as unknown[]) {
    if (!jsonObject(view) || !Array.isArray(view['panes']) || !view['panes'].every(jsonObject)) {
      throw new Error('Invalid view references')
    }
  }
  // Shared by all views, so a resource is shown at most once. One that no view shows is still
  // kept.
  const referenced = new Set<string>()
  const views = (savedViews as { panes: Record<string, unknown>[] }[]).map((view) => {
    const panes = view.panes.map((pane) => {
      if (!('resourceId' in pane)) {
        // A file with the id of a resource would be taken for a reference in the last step and
        // lose its path.
        if (!pane['file'] || resources.has(String(pane['id']))) {
          throw new Error('Views contain only resource or document references')
        }
        return pane
      }
      const resource = resources.get(String(pane['resourceId']))
      if (!resource || referenced.has(resource.id)) {
        throw new Error('Invalid view resource reference')
      }
      referenced.add(resource.id)
      // A terminal is no file, whatever the roots are.
      return resource
    })
    // The other fields go on unchecked, and `parseTerminalTabs` checks and picks those it knows.
    return { ...view, panes }
  })

  return {
    resources: [...resources.values()].map(({ weight: _weight, ...resource }) => resource),
    views: parseTerminalTabs(views, roots).map((view) => ({
      ...view,
      panes: view.panes.map((pane) => (resources.has(pane.id) ? { resourceId: pane.id } : pane)),
    })),
  }
}
