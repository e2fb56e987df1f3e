export { useAppearanceStore } from './appearance.ts'
