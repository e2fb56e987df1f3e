/**
 * The look of code editors, made of the interface's own tokens: a change of theme restyles every open
 * editor by itself. Editors only have to be told whether the scheme is dark.
 */
import { HighlightStyle, syntaxHighlighting } from '@codemirror/language'
import type { Extension } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { tags } from '@lezer/highlight'

/**
 * The token's colour at the given opacity: 6 percent leaves a faint tint. The browser does the
 * mixing, so the result follows the token when the theme changes.
 */
const mix = (token: string, percent: number) =>
  `color-mix(in srgb, var(${token}) ${percent}%, transparent)`

/**
 * For the type details of a completion, which appear in a tooltip outside .cm-scroller and so do
 * not inherit the code font from there.
 */
const monospace = {
  fontFamily: 'var(--ed-font-mono)',
  fontSize: 'var(--ed-ui-font-size)',
}

/**
 * The look of a form field, spread first into the rule for text fields and buttons, so that keys
 * written after it there win.
 */
const control = {
  border: '1px solid var(--ed-field-border)',
  borderRadius: 'var(--ed-radius)',
  background: 'var(--ed-field)',
  color: 'var(--ed-foreground)',
  fontFamily: 'var(--ed-font-sans)',
}

/**
 * Here & stands for the editor's outer element. Its height of 100% needs a container with a height
 * of its own; then the scroller scrolls instead of the page. The rule for the focused selection
 * spells out the full path because CodeMirror's own rule is as specific, and a shorter selector
 * would lose to it. The active line has to stay translucent, since the selection is drawn behind
 * the text and an opaque line would cover it. Search matches have fixed colours, which do not
 * change with the theme.
 */
const editorTheme = EditorView.theme({
  '&': {
    height: '100%',
    backgroundColor: 'var(--ed-card)',
    color: 'var(--ed-foreground)',
    fontSize: 'var(--ed-ui-font-size)',
  },
  '&.cm-focused': { outline: 'none' },
  '.cm-scroller': {
    overflow: 'auto',
    fontFamily: 'var(--ed-font-mono)',
    fontVariantLigatures: 'common-ligatures contextual',
    lineHeight: '1.6',
    scrollbarColor: 'transparent transparent',
  },
  '.cm-scroller:hover': { scrollbarColor: `${mix('--ed-foreground', 25)} transparent` },
  '.cm-content': { padding: '8px 0', caretColor: 'var(--ed-foreground)' },
  '.cm-content:focus-visible': { outline: 'none' },
  '.cm-line': { padding: '0 14px' },

  '.cm-gutters': {
    border: 'none',
    backgroundColor: 'var(--ed-card)',
    color: 'var(--ed-muted-foreground)',
  },
  '.cm-lineNumbers .cm-gutterElement': { minWidth: '24px', padding: '0 6px 0 12px' },
  '.cm-activeLine': { backgroundColor: mix('--ed-canvas-selection', 6) },
  '.cm-activeLineGutter': { backgroundColor: 'transparent', color: 'var(--ed-foreground)' },

  '.cm-selectionBackground': { background: 'var(--ed-code-selection-inactive)' },
  '&.cm-focused > .cm-scroller > .cm-selectionLayer .cm-selectionBackground': {
    background: 'var(--ed-code-selection)',
  },
  '.cm-cursor, .cm-dropCursor': { borderLeftColor: 'var(--ed-foreground)' },
  '.cm-selectionMatch': { backgroundColor: mix('--ed-canvas-selection', 14) },
  '.cm-searchMatch': { backgroundColor: '#ffdf5d66', outline: '1px solid #aa7c0077' },
  '.cm-searchMatch.cm-searchMatch-selected': {
    backgroundColor: '#ffdf5d99',
    outline: '1px solid #b08800',
  },
  '&.cm-focused .cm-matchingBracket': {
    backgroundColor: 'var(--ed-muted)',
    outline: '1px solid var(--ed-muted-foreground)',
  },

  '.cm-panels': {
    borderColor: 'var(--ed-divider)',
    backgroundColor: 'var(--ed-background)',
    color: 'var(--ed-foreground)',
  },
  '.cm-textfield, .cm-button': { ...control, backgroundImage: 'none', fontSize: 'inherit' },
  '.cm-panel.cm-search': {
    padding: '4px 8px 6px',
    fontSize: 'calc(var(--ed-ui-font-size) * 11 / 12)',
  },
  '.cm-panel.cm-search label': {
    display: 'inline-flex',
    alignItems: 'center',
    gap: '4px',
    height: 'var(--ed-control-height)',
    marginInline: '4px',
    fontSize: 'inherit',
    verticalAlign: 'middle',
  },
  '.cm-panel.cm-search input[type=checkbox]': { margin: '0' },
  '.cm-panel.cm-search [name=close]': {
    top: '4px',
    right: '4px',
    width: 'var(--ed-control-height)',
    boxShadow: 'none',
    fontSize: '16px',
  },

  '.cm-tooltip': {
    border: '1px solid var(--ed-border)',
    borderRadius: 'var(--ed-radius)',
    backgroundColor: 'var(--ed-popover)',
    boxShadow: 'var(--ed-popover-shadow)',
    color: 'var(--ed-foreground)',
  },
  '.cm-tooltip-autocomplete > ul > li[aria-selected]': {
    backgroundColor: 'var(--ed-selected)',
    color: 'var(--ed-selected-foreground)',
  },
  '.cm-type-info': {
    ...monospace,
    maxWidth: '520px',
    margin: '0',
    padding: '8px 10px',
    overflowWrap: 'anywhere',
    whiteSpace: 'pre-wrap',
  },
  '.cm-completionDetail': { color: 'var(--ed-muted-foreground)' },
  '.cm-diagnostic': { fontFamily: 'var(--ed-font-sans)', fontSize: 'var(--ed-ui-font-size)' },
  '.cm-foldPlaceholder': {
    borderColor: 'var(--ed-border)',
    backgroundColor: 'var(--ed-field)',
    color: 'var(--ed-muted-foreground)',
  },
})

/**
 * Completes the name of a token: syntax('tag') gives var(--ed-syntax-tag). The backgrounds of
 * inserted and deleted lines go through it too.
 */
const syntax = (name: string) => `var(--ed-syntax-${name})`

/**
 * A tag without a rule takes that of its nearest parent, so tags.name serves the kinds of names
 * not listed here. The more specific tag wins whatever the order of the rules: a variable gets the
 * variable colour, but where the grammar marks it as a called function it gets the function
 * colour. tagName needs its own rule because it descends from typeName and would otherwise look
 * like a keyword. The property names that streamed() in languages.ts maps to tags.propertyName get
 * the function colour here.
 */
const highlightStyle = HighlightStyle.define([
  { tag: [tags.name, tags.quote], color: syntax('name') },
  { tag: tags.tagName, color: syntax('tag') },
  { tag: [tags.comment, tags.bracket, tags.punctuation], color: syntax('comment') },
  {
    tag: [
      tags.className,
      tags.propertyName,
      tags.function(tags.variableName),
      tags.function(tags.propertyName),
    ],
    color: syntax('function'),
  },
  {
    tag: [tags.variableName, tags.attributeName, tags.number, tags.operator],
    color: syntax('variable'),
  },
  { tag: [tags.keyword, tags.typeName, tags.typeOperator], color: syntax('keyword') },
  { tag: [tags.string, tags.meta, tags.regexp], color: syntax('string') },
  { tag: [tags.atom, tags.bool, tags.special(tags.variableName)], color: syntax('atom') },
  { tag: [tags.heading, tags.strong], color: 'var(--ed-foreground)', fontWeight: 'bold' },
  { tag: tags.emphasis, color: 'var(--ed-foreground)', fontStyle: 'italic' },
  { tag: tags.link, color: syntax('string'), textDecoration: 'underline' },
  { tag: tags.strikethrough, textDecoration: 'line-through' },
  { tag: tags.inserted, color: syntax('name'), backgroundColor: syntax('inserted-background') },
  { tag: tags.deleted, color: syntax('deleted'), backgroundColor: syntax('deleted-background') },
  { tag: tags.invalid, color: 'var(--ed-destructive)' },
])

/**
 * Colours for syntax appear only with a language extension beside this one, since they are
 * attached to its syntax tree. The theme does not declare itself dark, so an owner with a dark
 * scheme has to say so, as through EditorView.darkTheme, for CodeMirror's own dark defaults to
 * apply.
 */
export const codeEditorTheme: Extension = [editorTheme, syntaxHighlighting(highlightStyle)]
