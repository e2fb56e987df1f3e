/** The kinds of source file whose elements can be edited visually, and how their elements are named. */

export const SOURCE_FRAMEWORKS = ['vue', 'svelte', 'html', 'react'] as const
export type SourceFramework = (typeof SOURCE_FRAMEWORKS)[number]

const byExtension = new Map<string, SourceFramework>([
  ['vue', 'vue'],
  ['svelte', 'svelte'],
  ['html', 'html'],
  ['jsx', 'react'],
  ['tsx', 'react'],
])
const nodeId = new RegExp(`^(?:${SOURCE_FRAMEWORKS.join('|')}):\\d+$`)

export function sourceFramework(file: string): SourceFramework | null {
  const extension = file.slice(file.lastIndexOf('.') + 1).toLowerCase()
  return byExtension.get(extension) ?? null
}

/** Whether a value names one element of a source file, as the editor's model numbers them. */
export function sourceNodeId(value: unknown): value is string {
  return typeof value === 'string' && nodeId.test(value)
}
