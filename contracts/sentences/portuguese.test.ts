/*
 * Compares the sentences written in the workspaces' sources with the English keys of the
 * translation lists, in both directions. At load, the source files are parsed and their texts
 * gathered with their places, while the keys of all areas are flattened into one array. Blanks
 * become {} on both sides, so the name of a placeholder doesn't matter. The last test calls the
 * translator itself. Paths are relative, so the run has to start in the folder of the root
 * package.json.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type ESTree, parseSync, Visitor } from 'rolldown/utils'
import { expect, test } from 'vitest'
import { areas, inPortuguese } from './portuguese.ts'

/** Every package of ours, but for the kit and the plugins, which have catalogs, and tools. */
const { workspaces }: { workspaces: string[] } = JSON.parse(readFileSync('package.json', 'utf8'))
const sources = workspaces.filter(
  (name) => !/^(ui|plugins|desktop-runtime|scripts\/.*)$/.test(name),
)
/**
 * The lists themselves must stay out, or each key would count as still said by the code.
 */
const elsewhere = /node_modules|dist\/|\.test\.ts$|\/test(ing)?[/.]|\/messages[/.]|\/sentences\//
/** Here a plain `Error` is a fault, of which people are only told that there was one. */
const hidesFaults = /^(plugin-sdk|content-engine|daemon|cloud|relay)\//

interface Said {
  text: string
  place: string
}

/** A text as the lists write it, whatever its blanks are called. */
const anonymous = (text: string) => text.replace(/\{\w+\}/g, '{}')

/**
 * Gives undefined unless the whole text is known: 'a ' + 'b' yields "a b", while 'a ' + name
 * yields nothing and its parts are visited separately.
 */
function textOf(node: ESTree.Expression | ESTree.PrivateIdentifier): string | undefined {
  if (node.type === 'Literal') return typeof node.value === 'string' ? node.value : undefined
  if (node.type === 'TemplateLiteral')
    return node.quasis.map(({ value }) => value.cooked).join('{}')
  if (node.type !== 'BinaryExpression' || node.operator !== '+') return undefined
  const [left, right] = [textOf(node.left), textOf(node.right)]
  return left === undefined || right === undefined ? undefined : left + right
}

/** Every text of a file that nobody translates elsewhere. */
function saidIn(file: string): Said[] {
  const source = readFileSync(file, 'utf8')
  const said: Said[] = []
  // End offset of the last text taken or range skipped. The visitor reaches parents before
  // children, so the pieces of a joined sentence start before it and aren't reported again.
  let passed = 0
  function say(node: ESTree.Expression) {
    const text = node.start < passed ? undefined : textOf(node)
    if (text === undefined) return
    passed = node.end
    said.push({ text, place: `${file}:${source.slice(0, node.start).split('\n').length}` })
  }
  new Visitor({
    CallExpression({ callee, end }) {
      const called = source.slice(callee.start, callee.end)
      // The maximum keeps a call nested in a skipped range from moving the mark back.
      if (/^defineMessages$|\blog\.\w+$|^console\./.test(called)) passed = Math.max(passed, end)
    },
    NewExpression({ callee, end }) {
      const isFault = callee.type === 'Identifier' && callee.name === 'Error'
      if (isFault && hidesFaults.test(file)) passed = Math.max(passed, end)
    },
    BinaryExpression: say,
    TemplateLiteral: say,
    Literal: say,
  }).visit(parseSync(file, source).program)
  return said
}

const said = sources.flatMap((folder) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .map((name) => join(folder, name))
    .filter((file) => file.endsWith('.ts') && !elsewhere.test(file))
    .flatMap(saidIn),
)
const listed = Object.values(areas).flatMap((area) => Object.keys(area).map(anonymous))

test('every sentence that people may be shown is listed', () => {
  // Labels and fragments such as "at least {}" aren't demanded here, but once listed they must
  // still occur in the code.
  const isSentence = ({ text }: Said) => /\s/.test(text) && /[.!…]$/.test(text)
  const missing = said.filter((one) => isSentence(one) && !listed.includes(one.text))
  const places = missing.map(({ text, place }) => `${place} ${text}`)
  expect(places, 'Give their Portuguese in a list beside this test').toEqual([])
})

test('nothing is listed twice, or after the code stopped saying it', () => {
  const texts = new Set(said.map(({ text }) => text))
  // A repeat is caught at its second index, also across areas or when only blank names differ.
  expect(listed.filter((text, index) => !texts.has(text) || listed.indexOf(text) < index)).toEqual(
    [],
  )
})

// The “tags” and “count” cases fill a blank with a phrase that is itself translated.
test.each([
  ['This item was deleted.', 'Este item foi excluído.'],
  ['Reopen “Label” first.', 'Reabra “Label” antes.'],
  ['Label must contain 1–80 characters.', 'Rótulo: use de 1 a 80 caracteres.'],
  ['An entry of “tags” needs a text.', 'Um item de “tags” precisa de um texto.'],
  ['“count” is at least 3.', '“count” precisa ser no mínimo 3.'],
  ['The moon is full.', undefined],
])('%s', (english, portuguese) => {
  expect(inPortuguese(english)).toBe(portuguese)
})
