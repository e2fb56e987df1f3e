export { default as DiffFile } from './DiffFile.vue'
export { default as DiffLine } from './DiffLine.vue'
export { default as NearBox } from './NearBox.vue'
export { diffMessages } from './messages.ts'
export { pairDiffRows } from './pairs.ts'
export { tokenizeDiff } from './tokens.ts'
export {
  parseUnifiedDiff,
  type DiffEntry,
  type DiffHunk,
  type DiffRow,
  type DiffToken,
  type UnifiedDiff,
} from './unified.ts'
