export { ignoreNextClick } from './clicks.ts'
export { followPointer, type PointerFollower } from './follow.ts'
