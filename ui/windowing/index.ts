export { placesToDraw } from './places.ts'
