/** Checks what windows ask of an open folder before anything looks at it. */

import { fieldsOf } from '@zarvo/basics/json'
import { Refusal } from '@zarvo/basics/refusal'
import { hasUnits } from '@zarvo/basics/text'
import { isBase64, isOneOf, isUuid } from '@zarvo/basics/values'
import type { CheckoutRequest } from '@zarvo/contracts/daemon/checkouts'
import {
  MAX_PROJECT_FILE_BYTES,
  type ProjectFileMutation,
  type ProjectFileSave,
} from '@zarvo/contracts/daemon/project-files'
import type { SourceRecoveryResolution } from '@zarvo/contracts/daemon/source-recovery'
import { commandOf } from '../base/command-of.ts'

/**
 * Lengths run from 1 up, so an empty path fails here; checkoutOf has to let one in by itself.
 */
const isPath = (value: unknown) => hasUnits(value, 1, 32_768)
const isName = (value: unknown) => hasUnits(value, 1, 1024)
/**
 * Has no bound of its own: an empty file is a good text, and saveOf measures the bytes afterwards.
 */
const isSource = (value: unknown) => typeof value === 'string'
const isId = (value: unknown) => hasUnits(value, 1, 100)

/** What is too large is no fault of the request, and the person hears why. */
function checkSize(bytes: number) {
  // The limit itself still passes; one byte more is refused.
  if (bytes <= MAX_PROJECT_FILE_BYTES) return
  throw new Refusal('Files of more than 16 MB can’t be saved here.')
}

/**
 * A bare value is wrapped in an object, since commandOf checks by field, and is taken out again.
 */
export function pathOf(value: unknown): string {
  return commandOf<{ file: string }>({ file: value }, { file: isPath }).file
}

export function idOf(value: unknown): string {
  return commandOf<{ id: string }>({ id: value }, { id: isId }).id
}

export function saveOf(value: unknown): ProjectFileSave {
  const save = commandOf<ProjectFileSave>(value, {
    file: isPath,
    revision: isId,
    source: isSource,
    baseSource: isSource,
    operationId: isUuid,
  })
  // Counts UTF-8 bytes, not string length: “é” is one unit but two bytes. The field checks come
  // first, as byteLength needs a string.
  checkSize(Buffer.byteLength(save.source))
  return save
}

export function mutationOf(value: unknown): ProjectFileMutation {
  const { action } = fieldsOf(value)
  // In the named cases the switch has settled the action already, so this check only has to agree
  // with it.
  const common = { project: isPath, action: (value: unknown) => value === action }
  type Of<Action> = Extract<ProjectFileMutation, { action: Action }>
  switch (action) {
    case 'create':
      return commandOf<Of<'create'>>(value, {
        ...common,
        directory: isPath,
        name: isName,
        kind: (kind) => isOneOf(['file', 'directory'], kind),
      })
    case 'upload': {
      const upload = commandOf<Of<'upload'>>(value, {
        ...common,
        directory: isPath,
        name: isName,
        // No bound here, so that too much data reaches checkSize and gets the refusal that names
        // the limit.
        data: (data) => isBase64(data, Infinity),
      })
      // Measures what the data decodes to, without decoding it: four letters of base64 stand for
      // three bytes.
      checkSize(Buffer.byteLength(upload.data, 'base64'))
      return upload
    }
    case 'rename':
      return commandOf<Of<'rename'>>(value, {
        ...common,
        file: isPath,
        name: isName,
        // Left out when the entry is only renamed where it is; given, it names the folder to move
        // to.
        directory: (path) => path === undefined || isPath(path),
      })
    default:
      return commandOf<Of<'delete'>>(value, {
        ...common,
        // Has to stand after the spread to replace its check. That one compares the action with
        // itself, so an unknown action such as “copy” would pass as a delete.
        action: (action) => action === 'delete',
        file: isPath,
      })
  }
}

export function resolutionOf(value: unknown): SourceRecoveryResolution {
  return commandOf<SourceRecoveryResolution>(value, {
    operationId: isUuid,
    id: isId,
    conflictId: isId,
    choice: (choice) => isOneOf(['accepted', 'disk'], choice),
  })
}

/** The folder has no checkout but its own, in which nothing is compared with an older commit. */
export function checkoutOf(value: unknown): CheckoutRequest {
  const common = {
    id: (id: unknown) => id === undefined || id === 'home',
    mode: (mode: unknown) => isOneOf(['all', 'staged', 'unstaged'], mode),
  }
  if (fieldsOf(value).action === 'changes') {
    return commandOf<Extract<CheckoutRequest, { action: 'changes' }>>(value, {
      ...common,
      // The condition above has compared it already.
      action: () => true,
    })
  }
  return commandOf<Extract<CheckoutRequest, { action: 'diff' }>>(value, {
    ...common,
    action: (action) => action === 'diff',
    // Checkout reports the repository at the top with an empty path, which isPath would refuse
    // when a window sends it back.
    repository: (path) => path === '' || isPath(path),
    file: isPath,
  })
}

/**
 * Checks the form alone; Checkout.switchTo compares the name with the branches that exist.
 */
export function branchOf(value: unknown): { branch: string } {
  return commandOf<{ branch: string }>(value, { branch: isName })
}

export function historyOf(value: unknown): { file: string; operationId: string } {
  return commandOf<{ file: string; operationId: string }>(value, {
    file: isPath,
    operationId: isUuid,
  })
}
