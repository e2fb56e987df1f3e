/** The colours of the interface that a plugin's theme may set, by the names in its style sheets. */
import { jsonObject } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'

/**
 * `as const` keeps each entry as its literal text, so this one list serves both the runtime check
 * in `validateThemeTokens` and the `PluginThemeToken` type. Without it the type would widen to
 * plain `string`.
 */
export const PLUGIN_THEME_TOKENS = [
  '--ed-background',
  '--ed-foreground',
  '--ed-foreground-secondary',
  '--ed-brand',
  '--ed-card',
  '--ed-toolbar',
  '--ed-toolbar-active',
  '--ed-toolbar-active-foreground',
  '--ed-popover',
  '--ed-primary',
  '--ed-primary-foreground',
  '--ed-secondary',
  '--ed-muted',
  '--ed-muted-foreground',
  '--ed-divider',
  '--ed-inspector-chrome',
  '--ed-inspector-active-border',
  '--ed-inspector-value',
  '--ed-destructive',
  '--ed-success',
  '--ed-warning',
  '--ed-warning-foreground',
  '--ed-border',
  '--ed-field',
  '--ed-field-border',
  '--ed-status-neutral',
  '--ed-status-success',
  '--ed-status-warning',
  '--ed-status-danger',
  '--ed-status-info',
  '--ed-ghost-hover',
  '--ed-tab-active',
  '--ed-tab-track',
  '--ed-panel-tab-active',
  '--ed-panel-tab-hover',
  '--ed-ring',
  '--ed-selected',
  '--ed-selected-foreground',
  '--ed-code-selection',
  '--ed-code-selection-inactive',
  '--ed-canvas-background',
  '--ed-canvas-pixel-grid',
  '--ed-canvas-selection',
  '--ed-layer-component',
  '--ed-layer-active',
  '--ed-layer-hover',
  '--ed-markdown-connection-highlight',
  '--ed-error-surface',
  '--ed-warning-surface',
  '--ed-syntax-name',
  '--ed-syntax-tag',
  '--ed-syntax-comment',
  '--ed-syntax-function',
  '--ed-syntax-variable',
  '--ed-syntax-keyword',
  '--ed-syntax-string',
  '--ed-syntax-atom',
  '--ed-syntax-inserted-background',
  '--ed-syntax-deleted',
  '--ed-syntax-deleted-background',
  '--ed-terminal-background',
  '--ed-terminal-foreground',
  '--ed-terminal-cursor',
  '--ed-terminal-cursor-accent',
  '--ed-terminal-selection-background',
  '--ed-terminal-selection-inactive-background',
  '--ed-terminal-black',
  '--ed-terminal-red',
  '--ed-terminal-green',
  '--ed-terminal-yellow',
  '--ed-terminal-blue',
  '--ed-terminal-magenta',
  '--ed-terminal-cyan',
  '--ed-terminal-white',
  '--ed-terminal-bright-black',
  '--ed-terminal-bright-red',
  '--ed-terminal-bright-green',
  '--ed-terminal-bright-yellow',
  '--ed-terminal-bright-blue',
  '--ed-terminal-bright-magenta',
  '--ed-terminal-bright-cyan',
  '--ed-terminal-bright-white',
] as const

/**
 * Indexing the tuple type by `number` gives the union of its entries, so a name added to or taken
 * from the list changes this type with it.
 */
export type PluginThemeToken = (typeof PLUGIN_THEME_TOKENS)[number]

/**
 * Takes 3, 4, 6 or 8 hexadecimal digits in either case, so `#fff` and `#11223344` pass while the
 * five digits of `#12345` do not. The anchors refuse text around the colour, and named colours or
 * `rgb()` never match.
 */
const color = /^#(?:[0-9a-f]{3}|[0-9a-f]{4}|[0-9a-f]{6}|[0-9a-f]{8})$/i

/**
 * A palette may be partial, and an object without entries passes because `every` holds for an
 * empty list. A single unknown name or unfit colour refuses the whole palette. Nothing is returned
 * or copied, so the caller goes on with its own value.
 */
export function validateThemeTokens(value: unknown): void {
  const isPalette =
    jsonObject(value) &&
    Object.entries(value).every(
      ([name, given]) =>
        isOneOf(PLUGIN_THEME_TOKENS, name) && typeof given === 'string' && color.test(given),
    )
  // The same sentence covers a value that is no object, an unknown name and a bad colour, so it
  // does not tell which entry failed.
  if (!isPalette) {
    throw new Error('Theme tokens require supported --ed-* palette names and hexadecimal colors.')
  }
}
