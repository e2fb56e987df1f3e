/*
 * Runs TranscriberProcess against small scripted programs in place of the real transcriber, to
 * check which requests reach the child, when a stop settles, and what becomes of open recordings
 * when the child dies or cannot start. The text given to `transcriberRunning` runs in the child
 * for each request, and the events that come back collect in `heard`. The table at the end checks
 * `parseTranscriberRequest` alone, without a process.
 */
import type { TranscriberEvent } from '@zarvo/contracts/daemon/shell'
import { expect, onTestFinished, test, vi } from 'vitest'
import { scriptedService } from '@zarvo/service-client/testing/scripted-service'
import { TranscriberProcess } from './transcriber-process.ts'
import { parseTranscriberRequest } from './transcriber-request.ts'

/**
 * `answer` is source text, the body of the child's message handler, so it sees `request` but no
 * variable of the test.
 */
function transcriberRunning(answer: string) {
  const heard: TranscriberEvent[] = []
  const program = scriptedService(`process.on('message', (request) => {${answer}})`, 'transcriber')
  const transcriber = new TranscriberProcess(program, (event) => heard.push(event))
  onTestFinished(() => transcriber.close())
  return { heard, transcriber }
}

const frame = (id: string, ...samples: number[]) =>
  ({ type: 'audio', id, channel: 'microphone', samples: new Float32Array(samples) }) as const

test('a recording reaches the transcriber in order, and its stop waits for the last words', async () => {
  // The child keeps its frames in one global list, so the segment sent at the stop shows what
  // arrived and in which order. The constructor's name proves that samples cross as a typed array;
  // JSON would make a plain object of them.
  const { heard, transcriber } = transcriberRunning(`
    global.sound ??= []
    if (request.type === 'audio') sound.push(request.samples.constructor.name, ...request.samples)
    if (request.type !== 'stop') return
    process.send({ type: 'segment', id: request.id, segment: { text: sound.join(' ') } })
    process.send({ type: request.id === 'good' ? 'stopped' : 'failed', id: request.id, message: 'Lost.' })`)
  // No recording is active yet, so the frame is dropped and the stop resolves at once, without
  // starting a child. Had the 9 got through, the text below would begin with `Float32Array 9`.
  await transcriber.request(frame('good', 9))
  await transcriber.request({ type: 'stop', id: 'good' })
  expect(heard).toEqual([])

  await transcriber.request({ type: 'start', id: 'good' })
  await transcriber.request(frame('good', 1, 2))
  // The child sends the segment before `stopped`, so it is already in `heard` when this wait ends.
  await transcriber.request({ type: 'stop', id: 'good' })
  await transcriber.request(frame('good', 3))
  expect(heard[0]).toMatchObject({ segment: { text: 'Float32Array 1 2' } })

  await transcriber.request({ type: 'start', id: 'bad' })
  await expect(transcriber.request({ type: 'stop', id: 'bad' })).rejects.toThrow('Lost.')
})

test('a transcriber that dies ends its recordings, and the next one starts afresh', async () => {
  const { heard, transcriber } = transcriberRunning(`
    if (request.type === 'stop' && request.id === 'one') process.exit(1)
    if (request.type === 'stop') process.send({ type: 'stopped', id: request.id })`)
  await transcriber.request({ type: 'start', id: 'one' })
  await transcriber.request({ type: 'start', id: 'two' })
  // The child exits without an answer, so it is the exit that rejects this stop. Recording `two`
  // has no stop to reject and learns of the end only by its `failed` event.
  await expect(transcriber.request({ type: 'stop', id: 'one' })).rejects.toThrow(
    'Transcription stopped unexpectedly.',
  )
  expect(heard.map((event) => [event.type, 'id' in event && event.id])).toEqual([
    ['failed', 'one'],
    ['failed', 'two'],
  ])
  await transcriber.request({ type: 'start', id: 'three' })
  await transcriber.request({ type: 'stop', id: 'three' })
})

test('a transcriber that cannot start fails the recording instead of leaving it open', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  onTestFinished(() => log.mockRestore())
  const heard: TranscriberEvent[] = []
  const program = { appRoot: '/', executable: '/no/such/program', environment: {} }
  const broken = new TranscriberProcess(program, (event) => heard.push(event))
  await broken.request({ type: 'start', id: 'one' })
  // This stop is pending when the failed start is reported, and so it is rejected. Asked later, it
  // would find no active recording and resolve.
  await expect(broken.request({ type: 'stop', id: 'one' })).rejects.toThrow('unexpectedly')
  expect(heard).toHaveLength(1)
})

// A string as outcome is the expected error, an object the expected request. Only a literal `true`
// allows the download, so `'yes'` reads as false, and 16,001 samples are one more than a frame may
// hold.
test.each([
  [
    { type: 'prepare', download: 'yes' },
    { type: 'prepare', download: false },
  ],
  [
    { type: 'start', id: 'a', more: 1 },
    { type: 'start', id: 'a' },
  ],
  [{ type: 'start', id: 'a b' }, 'Invalid recording.'],
  [{ type: 'other', id: 'a' }, 'Unknown transcriber request.'],
  [{ ...frame('a'), channel: 'speaker' }, 'Invalid audio channel.'],
  [{ ...frame('a'), samples: [1] }, 'Invalid audio frame.'],
  [{ ...frame('a'), samples: new Float32Array(16_001) }, 'Invalid audio frame.'],
  [['start'], 'Invalid transcriber request.'],
])('reads the request %j', (value, outcome) => {
  if (typeof outcome === 'string') expect(() => parseTranscriberRequest(value)).toThrow(outcome)
  else expect(parseTranscriberRequest(value)).toEqual(outcome)
})
