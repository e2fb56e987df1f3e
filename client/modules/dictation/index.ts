export { dictationAvailable } from './recognition.ts'
export {
  startDictation,
  type Dictation,
  type DictationError,
  type DictationEvent,
} from './dictation.ts'
