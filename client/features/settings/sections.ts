/** The sections of Settings: the application's own and those of plugins, their groups, and the search. */
import { foldText } from '@zarvo/basics/fold'
import { BUILTIN_SETTINGS, type BuiltinSection, type SettingsScope } from './builtin.ts'
import { settingsMessages, type SettingsTexts } from './messages/index.ts'

export interface SettingsSection {
  /** `plugin:`, the plugin's id, a colon and the page's id for a page of a plugin. */
  id: string
  scope: SettingsScope
  title: string
  description: string
  keywords: string
  icon: string
  /** An outline that a plugin declares, drawn in place of the named icon. */
  iconPath?: string
  group: string
  groupLabel: string
  /** For a page of a plugin: whose it is, and the view that draws it. */
  plugin?: { id: string; view: string }
}

export interface SettingsGroup {
  id: string
  label: string
}

/** What Settings reads of an installed plugin. */
export interface PluginWithSettings {
  enabled: boolean
  /** In the interface language. */
  manifest: {
    id: string
    name: string
    contributes: {
      settings?: readonly {
        id: string
        title: string
        description?: string
        icon?: { path: string }
        view: string
      }[]
    }
  }
}

const english = settingsMessages('en-US')

/** `offered` names the sections that a surface has pages for; all of them unless given. */
export function builtinSections(
  texts: SettingsTexts,
  offered?: readonly BuiltinSection[],
): SettingsSection[] {
  return BUILTIN_SETTINGS.filter(({ id }) => offered?.includes(id) ?? true).map((section) => {
    const { title, description, keywords } = texts.sections[section.id]
    return {
      ...section,
      title,
      description,
      groupLabel: texts.groups[section.group],
      // People know the English words of many settings, whatever language they read.
      keywords: `${keywords} ${english.sections[section.id].keywords}`,
    }
  })
}

/** Group and words always come from the plugin's name: no plugin can pass for another or for Zarvo. */
export function pluginSections(
  texts: SettingsTexts,
  plugins: readonly PluginWithSettings[],
): SettingsSection[] {
  return plugins
    .filter(({ enabled }) => enabled)
    .flatMap(({ manifest: { id: plugin, name, contributes } }) =>
      (contributes.settings ?? []).map(({ id, title, description, icon, view }) => ({
        id: `plugin:${plugin}:${id}`,
        scope: 'personal' as const,
        title,
        description: description ?? texts.plugin.description(name),
        keywords: texts.plugin.keywords(name),
        icon: 'component',
        ...(icon && { iconPath: icon.path }),
        group: `plugin:${plugin}`,
        groupLabel: texts.plugin.group(name),
        plugin: { id: plugin, view },
      })),
    )
}

/** The groups of some sections, in the order in which each first comes. */
export function sectionGroups(sections: readonly SettingsSection[]): SettingsGroup[] {
  const labels = new Map<string, string>()
  for (const { group, groupLabel } of sections) {
    if (!labels.has(group)) labels.set(group, groupLabel)
  }
  return [...labels].map(([id, label]) => ({ id, label }))
}

/** The sections that hold every word of a search somewhere. */
export function matchSections(
  sections: readonly SettingsSection[],
  query: string,
): SettingsSection[] {
  const words = foldText(query.trim()).split(/\s+/)
  return sections.filter(({ title, description, keywords }) => {
    const text = foldText(`${title} ${description} ${keywords}`)
    return words.every((word) => text.includes(word))
  })
}
