/** What the gallery's documents hold. */
import { DOCUMENT_NODES, DOCUMENT_TRANSFORMERS } from '@zarvo/content-domain/document-markdown'
import { $convertFromMarkdownString } from '@lexical/markdown'
import { createEditor } from 'lexical'
import type { ComposerContent } from '../../document/index.ts'
import type { MentionKindSource, MentionOption } from '../../mention/index.ts'

export function documentOf(markdown: string): ComposerContent {
  // Lexical refuses nodes that its editor does not know, so the nodes that the transformers create
  // have to be registered here.
  const editor = createEditor({ nodes: DOCUMENT_NODES })
  // A discrete update is committed at once. Otherwise Lexical would batch it, and the state read
  // below would still lack the converted text.
  editor.update(() => $convertFromMarkdownString(markdown, DOCUMENT_TRANSFORMERS), {
    discrete: true,
  })
  return { body: markdown, bodyEditorState: JSON.stringify(editor.getEditorState()) }
}

/**
 * Pads the number to the twelve digits of a UUID's last part: 1 becomes
 * `00000000-0000-4000-8000-000000000001`.
 */
const id = (last: number) => `00000000-0000-4000-8000-${String(last).padStart(12, '0')}`
export const PLAN = `zarvo:${id(1)}`
const TASK = `zarvo:${id(2)}`
const EVENT = `zarvo:${id(3)}`
const SITE = `zarvo:${id(4)}`
const PERSON = `zarvo:account__${'0'.repeat(26)}`

/**
 * `EVENT` and `SITE` are left out, so looking up their kind gives undefined although the report
 * links to them.
 */
export const options: MentionOption[] = [
  { id: 'p1', label: 'Paula Lima', href: PERSON, kind: 'person', icon: 'user', group: 'People' },
  {
    id: 'r1',
    label: 'Spring plan',
    href: PLAN,
    kind: 'page',
    icon: 'file-text',
    group: 'Notes & Files',
  },
  {
    id: 'r2',
    label: 'Research',
    href: `zarvo:${id(5)}`,
    kind: 'folder',
    icon: 'folder',
    group: 'Notes & Files',
    completion: 'Research/',
  },
  {
    id: 'r3',
    label: 'Call the printer',
    href: TASK,
    kind: 'task',
    icon: 'circle-check',
    group: 'Tasks',
  },
]

export const kinds: MentionKindSource = {
  // Matches the whole address exactly; the first option with it decides.
  get: (href) => options.find((option) => option.href === href)?.kind,
  picked: (href) => (href === PLAN ? { emoji: '🌱' } : undefined),
  // The options stay as they are, so no listener is ever called and there is nothing to undo when
  // one unsubscribes.
  onChange: () => () => {},
}

/**
 * The addresses above are filled in when the module loads. Backticks and the `${name}` of the code
 * sample are escaped, so that they reach the Markdown as text instead of ending the template or
 * being evaluated.
 */
export const REPORT = `# Spring release

We ship on **Thursday the 9th**. This page holds what has been decided, and by whom; everything that is still open stands in [Spring plan](${PLAN}) until somebody takes it. Longer texts wrap at a measure that can be read without losing the line.

## What changed

The new editor keeps *every* word, even the ones that were ~~deleted by mistake~~ taken back. Press \`Ctrl\` and \`Z\` to see for yourself, or read [the notes](https://example.com/notes).

- Documents open at once
- Tables keep to what Markdown can hold
    - One alignment a column
    - A header only at the top
- Links to [[Somewhere new]] wait for their note

### Before we start

- [x] Ask [Paula Lima](${PERSON}) for the pictures
- [ ] [Call the printer](${TASK}) about the paper
    - [ ] Ask for samples
- [ ] Read through [the announcement](${EVENT})

1. Freeze the texts
2. Translate them
3. Publish

> A page that people read is worth more than ten that they search.

| Platform | Build | Size |
| --- | :-: | --: |
| Linux | 1.4.0 | 92 MB |
| macOS | 1.4.0 | 88 MB |
| Windows | 1.4.1 | 101 MB |

\`\`\`ts
export function greet(name: string) {
  return \`Hello, \${name}\`
}
\`\`\`

That is all for today. The [site](${SITE}) follows.`
