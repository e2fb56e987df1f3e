import { contentFileMedia, decodeContentText } from '@zarvo/contracts/daemon/code-intelligence'
import type { ProjectFile } from '@zarvo/contracts/daemon/project-files'
import type { DiskFile } from '../files/index.ts'

/** A file as windows show it. A drawing that is written as text is both text and image. */
export function projectFile(
  file: string,
  { revision, bytes }: Pick<DiskFile, 'revision' | 'bytes'>,
): ProjectFile {
  if (!bytes) return { file, revision }
  const source = decodeContentText(bytes, true)
  const medium = contentFileMedia(file, '')
  const dataUrl = () => `data:${medium?.mediaType};base64,${bytes.toString('base64')}`
  return {
    file,
    revision,
    ...(source !== undefined && { source }),
    ...(medium?.kind === 'image' && { image: { dataUrl: dataUrl(), bytes: bytes.length } }),
  }
}
