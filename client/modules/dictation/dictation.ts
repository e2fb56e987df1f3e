/**
 * Turns speech into text until it is stopped or the person stops talking. Each phrase is a recognition
 * of its own, because recognitions that go on repeat phrases on some phones.
 */
import { speechRecognition, type SpeechRecognition } from './recognition.ts'

export type DictationError = 'unavailable' | 'not-allowed' | 'no-speech' | 'network' | 'failed'

export type DictationEvent =
  /** Everything dictated so far; `final` when none of it can change any more. */
  { type: 'text'; text: string; final: boolean } | { type: 'end'; error?: DictationError }

export interface Dictation {
  /** Ends once the last words have come. */
  stop(): void
  /** Ends at once, without the words that could still change. */
  abort(): void
}

const ERRORS: Partial<Record<SpeechRecognitionErrorCode, DictationError>> = {
  'not-allowed': 'not-allowed',
  'service-not-allowed': 'not-allowed',
  'audio-capture': 'not-allowed',
  'no-speech': 'no-speech',
  network: 'network',
  'language-not-supported': 'unavailable',
}

/** The listener hears every change of the text and then one end, never before this returns. */
export function startDictation(lang: string, listener: (event: DictationEvent) => void): Dictation {
  const Recognition = speechRecognition()
  if (!Recognition) {
    queueMicrotask(() => listener({ type: 'end', error: 'unavailable' }))
    return { stop: () => undefined, abort: () => undefined }
  }

  const phrases: string[] = []
  /** The words of the current phrase that stand, and those that may still change. */
  let confirmed = ''
  let tentative = ''
  let current: SpeechRecognition | undefined
  let failure: DictationError | undefined
  let isStopping = false
  let isEnded = false

  function tell() {
    const text = joined(...phrases, confirmed, tentative)
    listener({ type: 'text', text, final: !tentative })
  }

  function keepPhrase() {
    const changes = tentative !== ''
    const phrase = joined(confirmed, tentative)
    if (phrase) phrases.push(phrase)
    confirmed = ''
    tentative = ''
    if (changes) tell()
  }

  function finish() {
    if (isEnded) return
    isEnded = true
    current = undefined
    keepPhrase()
    listener({ type: 'end', ...(failure && { error: failure }) })
  }

  /** Listens to one phrase; answers whether that could begin. */
  function listen(Recognizer: new () => SpeechRecognition): boolean {
    const recognition = new Recognizer()
    let hasWords = false
    recognition.lang = lang
    recognition.continuous = false
    recognition.interimResults = true
    recognition.maxAlternatives = 1
    recognition.onresult = ({ results }) => {
      if (recognition !== current) return
      confirmed = words(results, true)
      tentative = words(results, false)
      hasWords ||= confirmed !== '' || tentative !== ''
      tell()
    }
    recognition.onerror = ({ error }) => {
      if (recognition !== current || error === 'aborted') return
      // A silence after some words is how a dictation ends.
      if (error === 'no-speech' && (hasWords || phrases.length > 0)) return
      failure = ERRORS[error] ?? 'failed'
    }
    recognition.onend = () => {
      if (recognition !== current) return
      keepPhrase()
      if (isStopping || failure || !hasWords || !listen(Recognizer)) finish()
    }
    current = recognition
    try {
      recognition.start()
      return true
    } catch {
      return false
    }
  }

  if (!listen(Recognition)) {
    failure = 'failed'
    queueMicrotask(finish)
  }

  return {
    stop() {
      if (isEnded || isStopping) return
      isStopping = true
      try {
        current?.stop()
      } catch {
        finish()
      }
    },
    abort() {
      if (isEnded) return
      const recognition = current
      isStopping = true
      tentative = ''
      finish()
      recognition?.abort()
    },
  }
}

function words(results: SpeechRecognitionResultList, isFinal: boolean): string {
  return Array.from(results)
    .filter((result) => result.isFinal === isFinal)
    .map((result) => result[0]?.transcript ?? '')
    .join('')
    .trim()
}

const joined = (...parts: string[]) => parts.filter(Boolean).join(' ')
