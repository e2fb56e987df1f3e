export { followPointer, type PointerFollower } from './follow.ts'
