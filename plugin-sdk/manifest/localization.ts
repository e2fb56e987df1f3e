/** The texts of a manifest that people read, and what they are in other languages. */
import { jsonObject, plainCopy } from '@zarvo/basics/json'
import { matchLocale } from '@zarvo/basics/locale'
import { ensure, plainText } from './rules.ts'
import type { PluginManifest, Translations } from './types.ts'

/**
 * One place in a manifest where a text stands. The same text can occur in several places, each
 * with its own entry and limit.
 */
interface DisplayText {
  value: string
  /** The units that its field takes. */
  limit: number
  /**
   * Writes into the manifest that was given to texts, so a caller that must keep it unchanged
   * passes a copy.
   */
  replace(text: string): void
}

/** In the order in which a manifest declares them. What an agent reads is never translated. */
export function texts(manifest: PluginManifest): DisplayText[] {
  // The limits given below have to agree with those of the checks on the manifest. A larger one
  // here would let a translation exceed what its field accepts.
  const found: DisplayText[] = []
  const add = <Holder extends object>(
    holders: readonly (Holder | undefined)[],
    field: Extract<keyof Holder, string>,
    limit = 100,
  ) => {
    for (const holder of holders) {
      const value = holder?.[field]
      // Skips holders that are not there, such as a view type without a create action, and
      // optional fields left out.
      if (!holder || typeof value !== 'string') continue
      found.push({ value, limit, replace: (text) => Object.assign(holder, { [field]: text }) })
    }
  }
  const { commands, views, activities = [], settings = [], viewTypes = [] } = manifest.contributes
  const { cards = [], fileViewers = [], webLinkViewers = [], themes = [] } = manifest.contributes
  const { homeSections = [], resources = [], menus = [], predicates = [] } = manifest.contributes

  add([manifest], 'name')
  add([manifest], 'description', 500)
  add(commands, 'keywords')
  for (const family of [commands, views, activities, cards, fileViewers, webLinkViewers, themes]) {
    add<{ title: string }>(family, 'title')
  }
  for (const page of settings) {
    add([page], 'title')
    add([page], 'description', 200)
  }
  // The view type, its create action and its further actions share the limit of 40, so they are
  // gathered as one list of holders.
  for (const type of viewTypes) add([type, type.create, ...(type.actions ?? [])], 'title', 40)
  for (const section of homeSections) add([section, section.create], 'title', 40)
  add(resources, 'title', 40)
  add(menus, 'title', 40)
  for (const predicate of predicates) {
    add([predicate], 'label', 80)
    add([predicate], 'inverseLabel', 80)
  }
  return found
}

/**
 * The language comes first in lowercase, so pt-BR and zh-Hans-CN pass and PT does not. The form is
 * checked, not whether the language exists.
 */
export function languageTag(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    value.length <= 35 &&
    /^[a-z]{2,3}(?:-[A-Za-z0-9]{2,8})*$/.test(value)
  )
}

/**
 * The families must have been checked before, since texts walks through them without testing their
 * shape.
 */
export function validateManifestL10n(manifest: PluginManifest, l10n: unknown): void {
  if (l10n === undefined) return
  ensure(
    jsonObject(l10n) && Object.keys(l10n).length <= 16,
    'l10n maps up to sixteen language tags to translations.',
  )
  // Translations are keyed by the text itself, so one translation serves each place that shows it
  // and must fit the narrowest. "Entry" as a command title (100) and a resource title (40) gets
  // 40. A Map also keeps a key such as "toString" from finding something inherited.
  const limits = new Map<string, number>()
  for (const { value, limit } of texts(manifest)) {
    limits.set(value, Math.min(limit, limits.get(value) ?? limit))
  }
  for (const [tag, table] of Object.entries(l10n)) {
    ensure(
      languageTag(tag),
      `l10n languages are BCP 47 tags such as pt-BR, not ${JSON.stringify(tag.slice(0, 40))}.`,
    )
    ensure(
      jsonObject(table) && Object.keys(table).length <= 256,
      `l10n.${tag} maps up to 256 manifest texts to translations.`,
    )
    for (const [text, translation] of Object.entries(table)) {
      const limit = limits.get(text)
      const quoted = JSON.stringify(text.slice(0, 80))
      ensure(
        limit !== undefined,
        `l10n.${tag} translates text the manifest does not show: ${quoted}.`,
      )
      ensure(
        plainText(translation, limit),
        `l10n.${tag} translation of ${quoted} must be text of up to ${limit} characters.`,
      )
    }
  }
}

/** The manifest itself when there is nothing to translate, else a copy. */
export function localizeManifest(
  manifest: PluginManifest,
  translations: Translations | undefined,
): PluginManifest {
  if (!translations || Object.keys(translations).length === 0) return manifest
  const copy = plainCopy(manifest)
  // The list is complete before the first replacement, so a translation is not itself translated:
  // with A to B and B to C, a title A becomes B.
  for (const { value, replace } of texts(copy)) {
    // Asks for own keys, or a title "toString" would be replaced by an inherited function.
    const translation = Object.hasOwn(translations, value) ? translations[value] : undefined
    if (translation !== undefined) replace(translation)
  }
  return copy
}

/** A copy of the manifest as people read it in a language. */
export function manifestIn(locale: string, manifest: PluginManifest): PluginManifest {
  const { l10n = {} } = manifest
  const tag = matchLocale(locale, Object.keys(l10n))
  const localized = localizeManifest(manifest, tag === undefined ? undefined : l10n[tag])
  // Without a fitting language, or with an empty table for it, the same object comes back and is
  // copied here. Callers can thus change the result without touching the manifest.
  return localized === manifest ? plainCopy(manifest) : localized
}
