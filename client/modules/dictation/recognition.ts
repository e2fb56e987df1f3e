/** The browser's speech recognition, which the type library does not know yet. */
export interface SpeechRecognition {
  lang: string
  /** Goes on after the first phrase. */
  continuous: boolean
  /** Also tells words that may still change. */
  interimResults: boolean
  maxAlternatives: number
  onresult: ((event: Pick<SpeechRecognitionEvent, 'results'>) => void) | null
  onerror: ((event: Pick<SpeechRecognitionErrorEvent, 'error'>) => void) | null
  onend: (() => void) | null
  start(): void
  /** Ends after the last results have come. */
  stop(): void
  abort(): void
}

type SpeechRecognitionClass = new () => SpeechRecognition

declare global {
  interface Window {
    readonly SpeechRecognition?: SpeechRecognitionClass
    readonly webkitSpeechRecognition?: SpeechRecognitionClass
  }
}

/** Nothing where speech cannot be recognized: the desktop window has the class, but no service. */
export function speechRecognition(): SpeechRecognitionClass | undefined {
  return window.zarvo ? undefined : (window.SpeechRecognition ?? window.webkitSpeechRecognition)
}

/** Whether this client can turn speech into text at all. */
export function dictationAvailable(): boolean {
  return speechRecognition() !== undefined
}
