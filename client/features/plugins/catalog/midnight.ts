/** Three dark palettes for the interface, editors and terminals. There is nothing in them to run. */
import { OPENCODE_THEME_SCHEMA } from '@zarvo/contracts/daemon/provider-hosts'
import type { PluginBundle } from '@zarvo/plugin-sdk/bundle'
import type { PluginTheme } from '@zarvo/plugin-sdk/manifest/types'
import type { PluginThemeToken } from '@zarvo/plugin-sdk/theme-tokens'
import { defineMessages } from '@zarvo/ui/messages'

/**
 * Every name a row of COLORS may use: '--ed-brand' among the theme tokens gives 'brand'. The
 * compiler thus refuses a misspelt name, but it does not ask that each token has a row.
 * PluginThemeToken is not a type parameter here, so the union is tested as a whole: a single token
 * without the '--ed-' prefix would turn Name into never, and with it every name in the table into
 * a type error.
 */
type Name = PluginThemeToken extends `--ed-${infer Short}` ? Short : never

/** The colours of the cool gray, the plum and the carbon palette, and the tokens that carry them. */
const COLORS: [gray: string, plum: string, carbon: string, ...names: Name[]][] = [
  ['#181b22', '#1c1825', '#181716', 'background', 'primary-foreground'],
  ['#e0e6ef', '#eee7f7', '#eceaea', 'foreground', 'primary', 'toolbar-active-foreground'],
  ['#e0e6ef', '#eee7f7', '#eceaea', 'inspector-value', 'selected-foreground'],
  ['#e0e6ef', '#eee7f7', '#eceaea', 'terminal-foreground', 'terminal-cursor'],
  ['#a9b4c4', '#bcb0ce', '#b9b4b1', 'foreground-secondary'],
  ['#8dbaff', '#d8b4fe', '#eceaea', 'brand'],
  ['#20252e', '#272131', '#201e1d', 'card', 'toolbar', 'field', 'tab-active'],
  ['#282f3a', '#30273c', '#272523', 'popover'],
  ['#384251', '#43354f', '#3c3937', 'toolbar-active', 'panel-tab-active', 'selected'],
  ['#384251', '#43354f', '#3c3937', 'code-selection', 'layer-active'],
  ['#384251', '#43354f', '#3c3937', 'terminal-selection-background'],
  ['#303846', '#372d43', '#322f2d', 'secondary', 'code-selection-inactive'],
  ['#303846', '#372d43', '#322f2d', 'terminal-selection-inactive-background'],
  ['#2c333f', '#332a3e', '#2b2827', 'muted', 'ghost-hover', 'tab-track', 'panel-tab-hover'],
  ['#2c333f', '#332a3e', '#2b2827', 'layer-hover'],
  ['#9ca9bb', '#b0a1c2', '#99938f', 'muted-foreground', 'inspector-chrome', 'status-neutral'],
  ['#9ca9bb', '#b0a1c2', '#99938f', 'ring', 'canvas-selection', 'syntax-comment'],
  ['#313a47', '#3a3046', '#332f2d', 'divider'],
  ['#3b4656', '#483a57', '#433e3b', 'border', 'terminal-black'],
  ['#465166', '#57466a', '#524c48', 'field-border'],
  ['#6b809c', '#8a72a6', '#857c76', 'inspector-active-border'],
  ['#14171d', '#16121e', '#0f0e0d', 'canvas-background'],
  ['#a9b4c424', '#bcb0ce24', '#b9b4b124', 'canvas-pixel-grid'],
  ['#cba6f7', '#d8b4fe', '#c9a9e9', 'layer-component', 'terminal-magenta'],

  ['#ff8b8b', '#ff96a8', '#ff7b72', 'destructive', 'status-danger', 'terminal-red'],
  ['#82d6a2', '#9adeb1', '#5fd38a', 'success', 'status-success', 'terminal-green'],
  ['#edbc69', '#edc07e', '#e3b45c', 'warning', 'terminal-yellow'],
  ['#f4cc88', '#f6d49f', '#f0c674', 'warning-foreground', 'status-warning', 'syntax-atom'],
  ['#a6ccff', '#c9b8ff', '#a9c7e8', 'status-info'],
  ['#3d2429', '#43242f', '#3d2220', 'error-surface'],
  ['#3b3222', '#3f3226', '#38301d', 'warning-surface'],

  ['#8ddb9b', '#9adeb1', '#7ee2a8', 'syntax-name', 'syntax-tag'],
  ['#d2a8ff', '#d8b4fe', '#c9a9e9', 'syntax-function'],
  ['#79c0ff', '#a5c8ff', '#8fbfe8', 'syntax-variable'],
  ['#ff9b9b', '#ff9fb0', '#ff8f87', 'syntax-keyword', 'syntax-deleted'],
  ['#a5d6ff', '#b5dcf5', '#a9d1e8', 'syntax-string'],
  ['#203c2c', '#22392f', '#1d3a28', 'syntax-inserted-background'],
  ['#4b2830', '#4d2838', '#4a2624', 'syntax-deleted-background'],

  ['#161c25', '#191420', '#131211', 'terminal-background', 'terminal-cursor-accent'],
  ['#8dbaff', '#a9b8ff', '#86b6e8', 'terminal-blue'],
  ['#7ed4de', '#93d3e0', '#7cc8cc', 'terminal-cyan'],
  ['#c5cedb', '#d6cbe3', '#d0ccc9', 'terminal-white'],
  ['#7b899e', '#8f7fa3', '#857f7b', 'terminal-bright-black'],
  ['#ffaaaa', '#ffb3c0', '#ff9d95', 'terminal-bright-red'],
  ['#a1edbb', '#b4efc8', '#86e5a8', 'terminal-bright-green'],
  ['#ffdb99', '#ffdba6', '#f2cd85', 'terminal-bright-yellow'],
  ['#aecfff', '#c3ceff', '#a9cdf2', 'terminal-bright-blue'],
  ['#dfc4ff', '#e6ccff', '#dcc4f5', 'terminal-bright-magenta'],
  ['#a2edf3', '#b2e8f1', '#9fdee1', 'terminal-bright-cyan'],
  ['#f0f4fa', '#faf5ff', '#f8f6f5', 'terminal-bright-white'],
]

/**
 * Turns the table on its side: for each name of a row it makes one entry, with the full token as
 * its key and the row's colour at the place of the palette as its value. With palette 1 the first
 * row gives '--ed-background' and '--ed-primary-foreground', both '#1c1825'. The number is the
 * place in the tuple, so the three colour columns must keep their order. Were a name to stand in
 * two rows, the later row would win, as in any Object.fromEntries.
 */
const tokensOf = (palette: 0 | 1 | 2): PluginTheme['tokens'] =>
  Object.fromEntries(
    COLORS.flatMap(([gray, plum, carbon, ...names]) =>
      names.map((name) => [`--ed-${name}`, [gray, plum, carbon][palette]]),
    ),
  )

/**
 * The text colours for outcomes in openCode below, which takes this object by its short name under
 * text.feedback; the backgrounds there have darker values of their own. The four equal the gray
 * column for destructive, warning, success and status-info in COLORS. They are written out here,
 * not read from the table, so a change of one of those rows has to be made here as well.
 */
const feedback = { error: '#ff8b8b', warning: '#edbc69', success: '#82d6a2', info: '#a6ccff' }

/** The cool gray palette as the OpenCode terminal program takes it. */
const openCode = {
  $schema: OPENCODE_THEME_SCHEMA,
  base: {
    categorical: ['blue', 'purple', 'green', 'orange'],
    text: {
      base: '#e0e6ef',
      muted: '#9ca9bb',
      action: { primary: '#181b22', secondary: '#e0e6ef', destructive: '#181b22' },
      formfield: { base: '#e0e6ef', focused: '#f0f4fa', disabled: '#7b899e' },
      feedback,
    },
    background: {
      base: '#161c25',
      raised: { base: '#20252e', high: '#303846', max: '#384251' },
      action: { primary: '#8dbaff', secondary: '#303846', destructive: '#ff8b8b' },
      formfield: { base: '#20252e', focused: '#303846', disabled: '#161c25' },
      feedback: { error: '#3d2429', warning: '#3b3222', success: '#203c2c', info: '#303846' },
    },
    border: { base: '#3b4656', focused: '#6b809c' },
    scrollbar: { base: '#3b4656', active: '#6b809c' },
    diff: {
      text: { added: '#82d6a2', removed: '#ff9b9b', context: '#9ca9bb', hunk: '#a6ccff' },
      background: { added: '#203c2c', removed: '#4b2830', context: '#161c25', hunk: '#20252e' },
      highlight: { added: '#a1edbb', removed: '#ffaaaa' },
      lineNumber: { added: '#82d6a2', removed: '#ff9b9b', context: '#7b899e' },
    },
    syntax: {
      comment: '#9ca9bb',
      keyword: '#ff9b9b',
      function: '#d2a8ff',
      variable: '#79c0ff',
      string: '#a5d6ff',
      number: '#f4cc88',
      type: '#8ddb9b',
      operator: '#c5cedb',
      punctuation: '#c5cedb',
    },
    markdown: {
      text: '#e0e6ef',
      heading: '#f0f4fa',
      link: '#8dbaff',
      linkText: '#a6ccff',
      code: '#a5d6ff',
      blockQuote: '#9ca9bb',
      emphasis: '#f4cc88',
      strong: '#f0f4fa',
      horizontalRule: '#3b4656',
      listItem: '#8dbaff',
      listEnumeration: '#8dbaff',
      image: '#8dbaff',
      imageText: '#a6ccff',
      codeBlock: '#e0e6ef',
    },
    '@dialog': { background: '$background.raised.base' },
  },
  dark: {
    hue: {
      gray: hue('#f0f4fa #c5cedb #9ca9bb #7b899e #465166 #384251 #2c333f #20252e #14171d'),
      red: hue('#ffcccc #ffaaaa #ff8b8b #ee7070 #d65a5a #a84646 #7a363b #4b2830 #3d2429'),
      orange: hue('#ffdfc2 #ffc999 #f5ae73 #dd9457 #bf7a42 #946036 #6b472c #473223 #36281f'),
      yellow: hue('#ffedc9 #ffdb99 #edbc69 #d1a04f #b0843d #886732 #624c2a #3f3424 #3b3222'),
      green: hue('#c9f5d7 #a1edbb #82d6a2 #63ba85 #4a9c6b #3a7a55 #2d5a41 #203c2c #1b3025'),
      cyan: hue('#cbf6fa #a2edf3 #7ed4de #5fb7c2 #4798a3 #37767f #2b565d #213c42 #1c3035'),
      blue: hue('#aecfff #8dbaff #73a4ee #5a8bd6 #4773b8 #385b92 #2d466d #243349 #1d2838'),
      purple: hue('#dfc4ff #cba6f7 #b58be8 #9c72d0 #815bb0 #65488a #4b3866 #352a47 #292236'),
      accent: '$hue.blue',
      interactive: '$hue.blue',
      neutral: '$hue.gray',
    },
  },
}

/** The steps of a hue from the lightest to the darkest. */
function hue(steps: string): Record<string, string> {
  // The place in the list becomes the step's name: the first colour is '100', the ninth '900'. In
  // the green list '#c9f5d7' is '100', '#82d6a2' is '300' and '#1b3025' is '900'. Exactly one
  // space must part the colours, because a doubled one would make an empty step and push the rest
  // up by a hundred. This has to stay a function declaration, which is hoisted: openCode calls it
  // further up while the module loads, where a const would not be ready yet.
  return Object.fromEntries(
    steps.split(' ').map((color, step) => [String((step + 1) * 100), color]),
  )
}

/**
 * Claude Code is given the name of a theme it has itself, not a set of colours. That theme draws
 * with the ANSI colours of the terminal, so one name can serve all three palettes, whose terminal
 * tokens differ.
 */
const claude = { 'claude-code': { name: 'dark-ansi' } }
/**
 * For the plum and the carbon palette, which have no OpenCode definition of their own: they name
 * its theme that follows the terminal. Only the gray one hands over openCode. The const assertion
 * keeps 'dark' a literal type where it would otherwise widen to string.
 */
const system = { opencode: { name: 'system', mode: 'dark' }, ...claude } as const

/**
 * Both languages need both keys, since the manifest below reads name and description from each of
 * them.
 */
const { catalogs: texts } = defineMessages({
  'en-US': {
    name: 'Midnight Themes',
    description:
      "Complete cool-gray, plum and near-black carbon dark palettes with neutral interaction states for Zarvo's UI, code editor and terminals. Declarative themes; no executable code.",
  },
  'pt-BR': {
    name: 'Temas Midnight',
    description:
      'Paletas escuras completas em cinza frio, ameixa e carbono quase preto, com estados de interação neutros para a interface do Zarvo, o editor de código e os terminais. Temas declarativos; nenhum código executável.',
  },
})
/**
 * The English texts serve twice: as the manifest's own name and description, and as the keys under
 * which l10n holds the Portuguese ones, so 'Midnight Themes' leads to 'Temas Midnight'. Taking
 * both from these constants keeps the keys equal to the manifest's texts when the English is
 * reworded.
 */
const { name, description } = texts['en-US']

/**
 * A bundle of data alone: no files, permissions, commands or views, only three themes. The number
 * given to tokensOf must fit the theme beside it: 0 is the gray, 1 the plum, 2 the carbon column.
 * The tokens are worked out once, as the module loads, which communityPackages puts off until it
 * is first called.
 */
export const midnightThemes: PluginBundle = {
  manifest: {
    id: 'zarvo.midnight',
    name,
    version: '0.1.6',
    apiVersion: 1,
    runtime: 'client',
    description,
    permissions: [],
    contributes: {
      commands: [],
      views: [],
      themes: [
        {
          id: 'midnight',
          title: 'Midnight',
          colorScheme: 'dark',
          agentThemes: { opencode: { definition: openCode }, ...claude },
          tokens: tokensOf(0),
        },
        {
          id: 'violet',
          title: 'Midnight Violet',
          colorScheme: 'dark',
          agentThemes: system,
          tokens: tokensOf(1),
        },
        {
          id: 'carbon',
          title: 'Midnight Carbon',
          colorScheme: 'dark',
          agentThemes: system,
          tokens: tokensOf(2),
        },
      ],
    },
    l10n: {
      'pt-BR': { [name]: texts['pt-BR'].name, [description]: texts['pt-BR'].description },
    },
  },
  files: {},
}
