/** Copies items into a container, folders with everything in them. */
import {
  copyBatches,
  type CopyPlan,
  copyTitle,
  planCopy,
  widensAudience,
} from '@zarvo/content-domain/copy-planning'
import type { ContentResource } from '@zarvo/content-domain/resources'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { errorMessage } from '@zarvo/modules/errors'
import type { ContentNavigation } from '../navigation/index.ts'
import { currentVersionOf } from '../store/index.ts'
import { above, type Container, contents } from './containers.ts'
import { displayedName } from './names.ts'

const isPlain = ({ batches, overlays, documents, files }: CopyPlan) =>
  batches.length === 1 && overlays.length + documents.length + files.length === 0

export interface Copies {
  /** People who can't open an original may see its copy. */
  widens: boolean
  /** Makes the copies. Answers whether all of them were saved whole. */
  run(): Promise<boolean>
}

/**
 * Plans the copies; what folders hold has to be loaded by now. `suffix` names the n-th copy where a name
 * is taken; without it the copies are called as their originals. Shortcuts become new shortcuts.
 */
export function pasteCopies(
  navigation: ContentNavigation,
  sources: readonly ContentResource[],
  container: Container,
  suffix?: (name: string, n: number) => string,
): Copies {
  const { home: personal } = navigation
  if (!personal) return { widens: false, run: async () => false }
  const { homeStoreId: storeId } = container
  const chain = above(navigation, container)
  const taken = contents(navigation, container).map((item) => displayedName(navigation, item))

  function plan(source: ContentResource): CopyPlan {
    const name = displayedName(navigation, source)
    const title = suffix ? copyTitle(name, taken, suffix, source.kind === 'file') : name
    taken.push(title)
    return planCopy(source, container, {
      title,
      personal,
      above: chain,
      children(id) {
        const folder = navigation.resource(id)
        return folder ? contents(navigation, folder) : []
      },
    })
  }

  const shortcuts = sources.filter(({ kind }) => kind === 'shortcut')
  const plans = sources.filter(({ kind }) => kind !== 'shortcut').map(plan)

  const save = (commands: ContentCommand[], target = storeId) =>
    commands.length === 0 || navigation.apply(commands, undefined, { storeId: target })

  /** One after another, so that a folder of films does not fill the memory. */
  async function copyFiles(files: CopyPlan['files']): Promise<boolean> {
    let areSaved = true
    for (const { source, ...placed } of files) {
      try {
        const { base64, version } = await navigation.download(currentVersionOf(source))
        const upload = { mediaType: version.mediaType, base64 }
        const isSaved = await save([{ type: 'create-file', ...placed, upload }])
        areSaved &&= isSaved
      } catch (failure) {
        navigation.error = errorMessage(failure)
        areSaved = false
      }
    }
    return areSaved
  }

  async function make({ batches, overlays, documents, files }: CopyPlan): Promise<boolean> {
    const [first = [], ...others] = batches
    // Everything else goes into what this makes.
    if (!(await save(first))) return false
    const saved = await Promise.all([
      ...others.map((batch) => save(batch)),
      save(overlays, personal?.storeId),
      ...documents.map((document) => save([{ type: 'set-page', ...document }])),
      copyFiles(files),
    ])
    return saved.every(Boolean)
  }

  return {
    widens: widensAudience(
      plans.flatMap(({ copied }) => copied),
      container,
      storeId === personal.storeId,
    ),
    async run() {
      // What is made at one stroke is made with others, so that thousands of notes are few steps.
      const plain = plans.filter(isPlain).flatMap(({ batches }) => batches.flat())
      const made = await Promise.all([
        ...shortcuts.map((shortcut) => navigation.createShortcut(shortcut, container)),
        ...copyBatches(plain).map((batch) => save(batch)),
        ...plans.filter((each) => !isPlain(each)).map(make),
      ])
      return made.every(Boolean)
    },
  }
}
