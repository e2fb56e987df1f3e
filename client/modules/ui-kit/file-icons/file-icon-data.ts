import { parseIconLines } from '@zarvo/ui/icons'

let svgs: Map<string, string[]> | undefined

/**
 * A file icon's address as one that holds the drawing itself, for sandboxed views, which load no other
 * pictures. The drawings come as a module, because the interface may not fetch its own files.
 */
export async function fileIconData(src: string): Promise<string> {
  const { drawings } = await import('./generated/drawings.ts')
  svgs ??= parseIconLines(drawings)
  const [, icon = ''] = /([^/]+)\.svg$/.exec(src) ?? []
  const [svg] = svgs.get(icon) ?? []
  if (!svg) throw new Error('File icon unavailable.')
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}
