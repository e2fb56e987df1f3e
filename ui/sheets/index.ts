export { sheetGestures, type SheetGestureOptions } from './gestures.ts'
export { followKeyboard } from './keyboard.ts'
export { hasScrollableContent, scrollsVertically, sheetsMode } from './layout.ts'
export { rubberBand } from './motion.ts'
