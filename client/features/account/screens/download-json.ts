import { saveFile } from '@zarvo/modules/file-data'

/** Gives the person a JSON text as a file to keep. */
export function downloadJson(text: string, name: string): void {
  saveFile(new Blob([text], { type: 'application/json' }), name)
}
