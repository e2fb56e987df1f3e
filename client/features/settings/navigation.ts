/** What a surface of Settings lists: the sections of one scope, as far as they match the search. */
import { useMessages } from '@zarvo/ui/messages'
import { computed, ref } from 'vue'
import type { BuiltinSection, SettingsScope } from './builtin.ts'
import { settingsMessages } from './messages/index.ts'
import {
  builtinSections,
  matchSections,
  pluginSections,
  sectionGroups,
  type PluginWithSettings,
} from './sections.ts'

/** The teams whose settings the person can see, of which one is chosen. */
export interface SettingsWorkspaces {
  readonly workspaces: readonly { id: string; name: string }[]
  readonly selectedId?: string
  select(id: string): unknown
}

export interface SettingsScopeOption {
  /** `personal`, the id of a workspace, or `workspace` while there is none. */
  value: string
  scope: SettingsScope
  label: string
  icon: string
  suffix: string
  workspaceId?: string
}

export interface SettingsNavigationOptions {
  /** The application's own sections that the surface has pages for; all unless given. */
  builtins?: readonly BuiltinSection[]
  plugins?: () => readonly PluginWithSettings[]
  workspaces?: SettingsWorkspaces
}

export type SettingsNavigation = ReturnType<typeof useSettingsNavigation>

const PERSONAL = 'personal'
const NO_WORKSPACE = 'workspace'

export function useSettingsNavigation(options: SettingsNavigationOptions) {
  const texts = useMessages(settingsMessages)
  const scope = ref<SettingsScope>('personal')
  const query = ref('')

  const sections = computed(() => [
    ...builtinSections(texts.value, options.builtins),
    ...pluginSections(texts.value, options.plugins?.() ?? []),
  ])
  const groups = computed(() => sectionGroups(sections.value))
  const matches = computed(() => matchSections(sections.value, query.value))
  const matchesIn = (wanted: SettingsScope) =>
    matches.value.filter((section) => section.scope === wanted)
  const visible = computed(() => matchesIn(scope.value))

  const scopes = computed((): SettingsScopeOption[] => {
    const { personal, device, workspace, noWorkspace } = texts.value.scopes
    const own: SettingsScopeOption = {
      value: PERSONAL,
      scope: 'personal',
      label: personal,
      icon: 'user',
      suffix: device,
    }
    // A surface without pages about teams has nothing to choose between.
    if (!sections.value.some((section) => section.scope === 'workspace')) return [own]
    const shared = { scope: 'workspace', icon: 'users' } as const
    const teams = options.workspaces?.workspaces ?? []
    if (teams.length === 0) {
      return [own, { ...shared, value: NO_WORKSPACE, label: workspace, suffix: noWorkspace }]
    }
    return [
      own,
      ...teams.map(({ id, name }) => ({
        ...shared,
        value: id,
        workspaceId: id,
        label: name,
        suffix: workspace,
      })),
    ]
  })
  const workspaceChoice = computed(() => options.workspaces?.selectedId ?? NO_WORKSPACE)

  /** The scope menu's value. Choosing a workspace switches to it, as between profiles. */
  const choice = computed({
    get: () => (scope.value === 'personal' ? PERSONAL : workspaceChoice.value),
    set(value) {
      const option = scopes.value.find((offered) => offered.value === value)
      if (!option) return
      scope.value = option.scope
      const { workspaceId } = option
      if (workspaceId !== undefined && workspaceId !== options.workspaces?.selectedId) {
        options.workspaces?.select(workspaceId)
      }
    },
  })

  /** The other scope, while a search finds something there. */
  const elsewhere = computed(() => {
    if (!query.value.trim()) return undefined
    const other = scope.value === 'personal' ? workspaceChoice.value : PERSONAL
    const option = scopes.value.find(({ value }) => value === other)
    const count = option ? matchesIn(option.scope).length : 0
    return option && count > 0 ? { ...option, count } : undefined
  })

  const find = (id: string) => sections.value.find((section) => section.id === id)

  return {
    scopes,
    sections,
    groups,
    scope,
    choice,
    query,
    visible,
    elsewhere,
    find,
    scopeOf: (id: string): SettingsScope => find(id)?.scope ?? 'personal',
  }
}
