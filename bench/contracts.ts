// What it costs to check a large content operation, against the least that any copy of it costs.
import { performance } from 'node:perf_hooks'
import { parseContentOperation } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { median } from './shared/median.ts'

const BOUND = 10
const COMMANDS = 256
const RUNS = 200

const sentence = 'The seedlings by the south wall want shade at noon and water in the evening. '
const paragraph = sentence.repeat(5)

/** As many commands as an operation may have, whose documents hold one megabyte between them. */
function largeOperation() {
  const paragraphs = Array(7).fill(paragraph).join('\n')
  const ids = Array.from({ length: COMMANDS }, () => crypto.randomUUID())
  return {
    operationId: crypto.randomUUID(),
    storeId: crypto.randomUUID(),
    revisions: Object.fromEntries(ids.map((id) => [id, 1])),
    commands: ids.map((id) => ({
      type: 'set-page',
      id,
      document: contentDocument(`${id}\n${paragraphs}`),
    })),
  }
}

function milliseconds(task: () => unknown): number {
  const begun = performance.now()
  task()
  return performance.now() - begun
}

const operation = largeOperation()
const copied: number[] = []
const checked: number[] = []
// By turns, so that whatever else the machine does slows both alike.
for (let run = 0; run < RUNS; run += 1) {
  copied.push(milliseconds(() => structuredClone(operation)))
  checked.push(milliseconds(() => parseContentOperation(operation)))
}

const megabytes =
  operation.commands.reduce((sum, { document }) => sum + document.editorState.length, 0) / 1_000_000
const ratio = median(checked) / median(copied)
console.log(`${COMMANDS} commands with ${megabytes.toFixed(2)} MB of documents`)
console.log(
  `copied in ${median(copied).toFixed(2)} ms, checked in ${median(checked).toFixed(2)} ms`,
)
console.log(`${ratio.toFixed(1)} times a copy; at most ${BOUND}`)
if (!(ratio <= BOUND)) process.exitCode = 1
