/*
 * Checks the diff reader through small diffs written out as arrays of lines. Helpers join the
 * lines, parse them and reduce the result to short strings or rows, so an expected value can be
 * read beside its input. The first tests look at parsing and at how deleted and added lines are
 * paired. The later ones pass the parsed diff to `tokenizeDiff`, which adds `tokens` to the
 * entries in place, and so must run before a test reads them.
 */
import { expect, test } from 'vitest'
import { tokenizeDiff } from './tokens.ts'
import { parseUnifiedDiff, type DiffEntry } from './unified.ts'

/** A line as kind, numbers and text: `-4 old` was line 4, `+5 new` is line 5. */
const shown = ({ kind, oldNumber, newNumber, text, noNewline }: DiffEntry) =>
  `${{ add: '+', delete: '-', context: ' ' }[kind]}${[oldNumber, newNumber].filter(Boolean).join('/')} ${text}${noNewline ? '⏎' : ''}`

/**
 * Leaves out `header` and `rows`, but passes on whatever else the parser returns, so `toEqual`
 * also checks the metadata and both counts.
 */
const parse = (...lines: string[]) => {
  const { hunks, ...rest } = parseUnifiedDiff(lines.join('\n'))
  return { ...rest, hunks: hunks.map(({ lines: entries }) => entries.map(shown)) }
}

// The numbers in a hunk header decide where the hunk ends. With `-3 +3,2` a missing count means 1,
// so after ` same`, `-old` and `+new` nothing is left on either side and `+more` becomes metadata.
// While lines are still due, `--- a` is the deleted text `-- a` and no file header. The newline
// notice marks the entry read just before it; in a hunk without entries it has nothing to mark and
// stays metadata.
test.each([
  ['nothing', [''], { hunks: [], metadata: [], additions: 0, deletions: 0 }],
  [
    'a hunk of a file with Windows line endings',
    ['--- a/x', '+++ b/x', '@@ -3,2 +3,3 @@ start\r', ' same\r', '-old\r', '+new\r', '+more\r', ''],
    {
      hunks: [[' 3/3 same', '-4 old', '+4 new', '+5 more']],
      metadata: [],
      additions: 2,
      deletions: 1,
    },
  ],
  [
    'no more lines than the header says',
    ['@@ -3 +3,2 @@', ' same', '-old', '+new', '+more'],
    { hunks: [[' 3/3 same', '-4 old', '+4 new']], metadata: ['+more'], additions: 1, deletions: 1 },
  ],
  [
    'an empty hunk',
    ['@@ -0,0 +0,0 @@', '\\ No newline at end of file', '+a'],
    { hunks: [[]], metadata: ['\\ No newline at end of file', '+a'], additions: 0, deletions: 0 },
  ],
  [
    'a file without a last line break',
    ['@@ -1 +1 @@', '-a', '\\ No newline at end of file', '+a', ''],
    { hunks: [['-1 a⏎', '+1 a']], metadata: [], additions: 1, deletions: 1 },
  ],
  [
    'a renamed file that looks like its own headers',
    [
      'diff --git a/x b/y',
      'similarity index 90%',
      'rename from x',
      'rename to y',
      'index 1..2',
      '=====',
      '@@ -1,2 +1 @@',
      '--- a',
      '',
      '+++ b',
      '-c',
    ],
    {
      hunks: [['-1 -- a', '+1 ++ b', '-2 c']],
      metadata: ['similarity index 90%', 'rename from x', 'rename to y'],
      additions: 1,
      deletions: 2,
    },
  ],
])('reads %s', (_name, lines, diff) => {
  expect(parse(...lines)).toEqual(diff)
})

/**
 * The header promises nine lines a side, more than the callers pass, so no line falls out of the
 * hunk for want of count.
 */
const rowsOf = (...lines: string[]) =>
  parseUnifiedDiff(['@@ -1,9 +1,9 @@', ...lines].join('\n')).hunks[0]!.rows

// Three deletions meet one addition: the first two are paired and the other deletions stand alone.
// ` same` ends that run, so `four` gets a row of its own instead of moving up beside `two`.
test('sets what was deleted beside what was added', () => {
  const rows = rowsOf('-one', '-two', '-three', '+one!', ' same', '+four')
  expect(rows.map(({ left, right }) => [left?.text, right?.text])).toEqual([
    ['one', 'one!'],
    ['two', undefined],
    ['three', undefined],
    ['same', 'same'],
    [undefined, 'four'],
  ])
  // A line with nothing beside it lacks the property altogether, which differs from an empty list.
  expect(rows[1]!.left).not.toHaveProperty('emphasis')
})

// Ranges are turned back into the text they cover. Equal texts give an empty list, meaning
// compared and found alike; a missing `emphasis` would make `parts` throw.
test.each([
  ['a word', 'let old = 1', 'let fresh = 1', ['old'], ['fresh']],
  ['blanks', 'a b', 'a  b', [' '], ['  ']],
  ['nothing', 'a b', 'a b', [], []],
])('emphasizes %s', (_name, before, after, left, right) => {
  const row = rowsOf(`-${before}`, `+${after}`)[0]!
  const parts = ({ text, emphasis }: DiffEntry) =>
    emphasis!.map(({ from, to }) => text.slice(from, to))
  expect([parts(row.left!), parts(row.right!)]).toEqual([left, right])
})

// Each side has 1250 words and as many blanks, 2500 characters in all. Such a pair still shares a
// row, but goes without emphasis.
test('compares no pair that would take long', () => {
  const row = rowsOf(`-${'a '.repeat(1250)}`, `+${'b '.repeat(1250)}`)[0]!
  expect(row.left).not.toHaveProperty('emphasis')
  expect(row.right).not.toHaveProperty('emphasis')
})

test('compares the words of a line when somebody looks at it', () => {
  const diff = parseUnifiedDiff('@@ -1,2 +1,2 @@\n-a 1\n-b 1\n+a 2\n+b 2')
  tokenizeDiff(diff, 'typescript')
  const [first, second] = diff.hunks[0]!.lines
  // Looks at the property's descriptor, because reading `emphasis` itself could run a getter and
  // cause the very comparison being tested for. An accessor has no `value`, so this stays false
  // until a computed list is stored.
  const isCompared = (line?: DiffEntry) =>
    Object.getOwnPropertyDescriptor(line!, 'emphasis')?.value !== undefined
  // Reading the tokens of the first line needs its emphasis and so sets off its comparison. The
  // second line is left unread and must stay uncompared.
  expect(first!.tokens!.some(({ changed }) => changed)).toBe(true)
  expect([isCompared(first), isCompared(second)]).toEqual([true, false])
})

test('colours each side as the code that it was', () => {
  const text = [
    '@@ -1,3 +1,3 @@',
    '-/* was',
    '+/* is',
    ' open */',
    '-const a = "x"',
    '+const a = 12',
  ]
  const diff = parseUnifiedDiff(text.join('\n'))
  tokenizeDiff(diff, 'typescript')
  const { lines } = diff.hunks[0]!
  const [comment, before, after] = [lines[2]!, lines[3]!, lines[4]!]
  expect(comment.tokens).toEqual([{ text: 'open */', className: 'tok-comment', changed: false }])
  // Joined together, the pieces must give back the line, with nothing lost or doubled.
  for (const line of lines) {
    expect(line.tokens!.map((token) => token.text).join('')).toBe(line.text)
  }
  expect(before.tokens).toContainEqual({ text: '"x"', className: 'tok-string', changed: true })
  expect(after.tokens).toContainEqual({ text: '12', className: 'tok-number', changed: true })

  // The same diff can be tokenized again in another language: class names go, while the split at
  // the changed part stays.
  tokenizeDiff(diff, 'text')
  expect(after.tokens).toEqual([
    { text: 'const a = ', className: '', changed: false },
    { text: '12', className: '', changed: true },
  ])
})

test.each(['css', 'scss', 'json', 'jsonc', 'html', 'vue', 'svelte', 'markdown', 'yaml', 'tsx'])(
  'colours %s',
  (language) => {
    const line = { markdown: '# a', html: '<p a="b">', vue: '<p a="b">', svelte: '<p a="b">' }[
      language
    ]
    // The empty second line must get an empty list of tokens, and must not shift the lines after
    // it.
    const diff = parseUnifiedDiff(`@@ -0,0 +1,3 @@\n+${line ?? '{ "a": 12, b: "c" }'}\n+\n+x`)
    tokenizeDiff(diff, language)
    const { lines } = diff.hunks[0]!
    const first = lines[0]!
    expect(first.tokens!.some(({ className }) => className !== '')).toBe(true)
    expect(first.tokens!.map(({ text }) => text).join('')).toBe(first.text)
    expect(lines[1]?.tokens).toEqual([])
    expect(lines[2]?.text).toBe('x')
  },
)
