/** The ways to relate items that people make themselves. */
import { isUserPredicate, predicateLabel, userPredicateCode } from '@zarvo/contracts/daemon'
import type { ContentCommand, ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import type { WriteOutcome } from '@zarvo/plugin-sdk/answers'
import type { ContentNavigation } from '../content/index.ts'
import { takes, text } from './broker.ts'

/**
 * What the methods need from the broker around them: the place to read from, the store that counts
 * at the moment, and a way to write.
 */
export interface PredicateParts {
  navigation: ContentNavigation
  /** The store whose predicates count where the person is. */
  scope(): string
  /**
   * Returns nothing, so it can stop a change only by throwing. The methods call it before they
   * look at labels or read anything.
   */
  checkWritable(): void
  /**
   * Takes the store that registry() found, so a change goes where its revision was read, even if
   * the person has moved elsewhere in between.
   */
  write(
    command: ContentCommand,
    revisions: ContentOperation['revisions'],
    storeId: string,
  ): Promise<WriteOutcome>
}

/**
 * The order matters: isUserPredicate is asked only about what has passed as text.
 */
const isUserCode = (value: unknown): value is string => text(100)(value) && isUserPredicate(value)

export function predicateMethods(
  { navigation, scope, checkWritable, write }: PredicateParts,
  unsupported: string,
) {
  /** Where a store keeps its predicates; nothing is saved there before the first one. */
  async function registry() {
    // Asked once per change and handed on with the result, so reading and writing agree on the
    // store.
    const storeId = scope()
    const home = navigation.workspaceHome(storeId) ?? navigation.home
    if (!home) throw new Error('Desk content is unavailable.')
    const id = home.predicatesId
    const reference = { storeId, resourceId: id }
    // A failed read counts as nothing saved, and so does an item of another kind. A create or an
    // edit then passes null as the revision.
    const saved = await navigation.bridge
      .request({ method: 'read', reference })
      .catch(() => undefined)
    return { storeId, id, saved: saved?.kind === 'relation-predicates' ? saved : undefined }
  }

  // Labels are checked before the store is read. The code is chosen afterwards, because a new one
  // depends on the codes already taken, while an edit keeps its own.
  async function save(
    type: 'create-predicate' | 'edit-predicate',
    labels: readonly [unknown, unknown],
    codeAmong: (taken: ReadonlySet<string>) => string,
  ) {
    const label = predicateLabel(labels[0])
    const inverseLabel = predicateLabel(labels[1], 'Inverse label')
    const { storeId, id, saved } = await registry()
    const code = codeAmong(new Set(saved?.predicates.map((predicate) => predicate.code)))
    // The revision is that of the whole registry, so changes to two different predicates of a
    // store also meet on it.
    return write(
      { type, id, code, label, inverseLabel },
      { [id]: saved?.revision ?? null },
      storeId,
    )
  }

  return {
    createPredicate: (args: readonly unknown[]) => () => {
      checkWritable()
      const [label, inverseLabel] = args
      if (args.length !== 2) throw new Error(unsupported)
      return save('create-predicate', [label, inverseLabel], (taken) =>
        freeCode(userPredicateCode(predicateLabel(label)), taken),
      )
    },
    editPredicate: (args: readonly unknown[]) => () => {
      checkWritable()
      const [code, label, inverseLabel] = args
      if (args.length !== 3 || !isUserCode(code)) throw new Error(unsupported)
      return save('edit-predicate', [label, inverseLabel], () => code)
    },
    deletePredicate: takes([isUserCode], async (code) => {
      checkWritable()
      const { storeId, id, saved } = await registry()
      // Without a saved registry there is neither a predicate to delete nor a revision to name.
      if (!saved) throw new Error('This predicate is unavailable.')
      return write({ type: 'delete-predicate', id, code }, { [id]: saved.revision }, storeId)
    }),
  }
}

/**
 * Takes the code as it is if it is free, otherwise counts up from 2: with grows and grows_2 taken,
 * the result is grows_3.
 */
function freeCode(code: string, taken: ReadonlySet<string>): string {
  let free = code
  for (let number = 2; taken.has(free); number++) free = `${code}_${number}`
  return free
}
