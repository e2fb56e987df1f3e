// Turns components into code for the TypeScript compiler, which asks for one file after the other
// over standard input and output: JSON-RPC messages, each behind a header with its length.
import { createRequire } from 'node:module'

const require = createRequire(import.meta.url)

const VERBATIM = 0
const ATOM = 1

let ts
let plugin

/** The compilers load after the first answer, for which the host waits only a few seconds. */
function load({ configFileName, compilerOptions }) {
  ts = require('typescript')
  const vue = require('@vue/language-core')
  const { vueOptions } = vue.createParsedCommandLine(ts, ts.sys, configFileName)
  plugin = vue.createVueLanguagePlugin(ts, compilerOptions, vueOptions)
}

const UNUSED_LOCAL = 6133

/** Names that the generated code declares for itself are mapped too, but never reported as unused. */
const reports = (verification) =>
  typeof verification === 'object'
    ? verification.shouldReport?.('ts', UNUSED_LOCAL) !== false
    : verification

/** The pieces of the code that stand for a piece of the component, in order and without overlaps. */
function mappingsOf(code, source) {
  const segments = []
  for (const {
    sourceOffsets,
    generatedOffsets,
    lengths,
    generatedLengths,
    data,
  } of code.mappings) {
    if (!reports(data.verification)) continue
    sourceOffsets.forEach((start, index) => {
      const length = lengths[index]
      const virtualStart = generatedOffsets[index]
      const virtualLength = generatedLengths?.[index] ?? length
      const verbatim =
        length === virtualLength &&
        source.slice(start, start + length) ===
          code.text.slice(virtualStart, virtualStart + virtualLength)
      segments.push([virtualStart, virtualLength, start, length, verbatim ? VERBATIM : ATOM])
    })
  }
  segments.sort((a, b) => a[0] - b[0] || b[1] - a[1])
  let end = 0
  return segments.filter(([start, length]) => {
    if (start < end) return false
    end = start + length
    return true
  })
}

function transform({ fileName, content }) {
  const snapshot = ts.ScriptSnapshot.fromString(content)
  const root = plugin.createVirtualCode(fileName, 'vue', snapshot, {
    getAssociatedScript: () => undefined,
  })
  const { code, extension } = plugin.typescript.getServiceScript(root)
  return {
    text: code.text,
    extension,
    mappings: mappingsOf(code, content),
    diagnostics: root.diagnostics?.map(({ messageText, start, length, code: number }) => ({
      messageText,
      start,
      length,
      code: number,
    })),
  }
}

const methods = {
  initialize: () => ({ positionEncoding: 'utf-16', diagnosticSource: 'vue' }),
  openProject(project) {
    if (!plugin) load(project)
    return {}
  },
  closeProject: () => null,
  transform,
}

function answer({ id, method, params }) {
  const reply = { jsonrpc: '2.0', id }
  try {
    reply.result = methods[method](params)
  } catch (failure) {
    reply.error = { code: -32603, message: failure.stack }
  }
  const body = JSON.stringify(reply)
  process.stdout.write(`Content-Length: ${Buffer.byteLength(body)}\r\n\r\n${body}`)
}

let received = Buffer.alloc(0)
process.stdin.on('data', (chunk) => {
  received = Buffer.concat([received, chunk])
  for (;;) {
    const headerEnd = received.indexOf('\r\n\r\n')
    if (headerEnd < 0) return
    const length = Number(
      /Content-Length: (\d+)/i.exec(received.toString('latin1', 0, headerEnd))[1],
    )
    const end = headerEnd + 4 + length
    if (received.length < end) return
    const message = JSON.parse(received.toString('utf8', headerEnd + 4, end))
    received = received.subarray(end)
    if (message.id !== undefined) answer(message)
  }
})
