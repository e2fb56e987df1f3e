/** The cluster package in the running application, over programs that stand in for the person's own. */
import { chmodSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, expect, it } from 'vitest'
import { startApp, type App } from './app.ts'
import { addOfferedPlugin, openFolder, signUp } from './person.ts'
import { temporaryFolder } from './temporary-folder.ts'

const home = temporaryFolder()
let app: App | undefined
afterAll(async () => {
  await app?.close()
})

/** Answers as the real program does, and notes down what it was asked. */
const KUBECTL = `#!/bin/sh
echo "$*" >> "${home}/asked"
case "$*" in
  *"config view"*) printf 'staging\\tshop\\nprod\\t\\n' ;;
  *current-context*) echo staging ;;
  *"get namespaces"*) printf 'default shop' ;;
  *"get pods -o"*)
    printf 'web-1\\tshop\\tRunning\\tTrue\\t\\t\\ttrue\\t2\\t2026-12-31T00:00:00Z\\tapp\\t\\t\\t\\t\\t\\t\\n'
    printf 'job-7\\tshop\\tRunning\\tFalse\\t\\t\\tfalse\\t9\\t2026-12-31T00:00:00Z\\tapp\\t\\t\\tCrashLoopBackOff\\t\\t\\t\\n' ;;
  *"get deployments -o"*) printf 'shop-front\\tshop\\t\\t\\t3\\t1\\n' ;;
  *"get pods/web-1 -o yaml"*) printf 'kind: Pod\\nmetadata:\\n  name: web-1\\n' ;;
  *"diff -f -"*) cat > /dev/null; echo '- one'; exit 1 ;;
  *"apply -f -"*) cat > "${home}/applied"; echo configured ;;
  *"exec -it"*) echo 'pod shell'; read line; echo "heard $line"; exit 3 ;;
  *) echo "no such thing: $*" >&2; exit 1 ;;
esac
`

/** The page of a view that shows in some place. */
const viewIn = (page: Page, place: string) =>
  page.locator(`${place} .plugin-view > iframe`).contentFrame().locator('iframe').contentFrame()

it('lists a cluster, edits a manifest and types in a pod', async () => {
  const programs = join(home, 'programs')
  mkdirSync(programs)
  mkdirSync(join(home, 'site'))
  writeFileSync(join(programs, 'kubectl'), KUBECTL)
  // A file is written without the right to be run, and the app could not start the program.
  chmodSync(join(programs, 'kubectl'), 0o755)
  // A login shell would put the person's own programs first.
  const PATH = programs + delimiter + process.env['PATH']
  app = await startApp({ environment: { HOME: home, PATH, SHELL: '/bin/false' } })
  const { page } = app
  await signUp(page)
  await addOfferedPlugin(page, 'Kubernetes')
  await page.keyboard.press('Escape')

  // Programs run in the folder that is open. Once there is one, the plugin goes on by itself.
  const activity = page.getByRole('button', { name: 'Kubernetes', exact: true })
  // A locator is looked up anew at each use, so this one can be made before the view exists.
  const sidebar = viewIn(page, '.activity-sidebar')
  await activity.click()
  await sidebar.getByText('Open a folder before running programs in it.').waitFor()
  await openFolder(page, 'site')
  await activity.click()
  await sidebar.getByRole('combobox', { name: 'Kubernetes context' }).getByText('staging').waitFor()
  await sidebar.getByText('Load contexts completed').waitFor()
  await sidebar.getByRole('button', { name: 'Pods' }).click()
  // Means whichever tab is open at the moment, as the hidden panels are left out.
  const explorer = viewIn(page, '[role="tabpanel"]:not([data-hidden])')
  // The name of a row is made of all its cells, so a part of it has to be enough.
  const row = (name: string) => explorer.getByRole('row', { name: new RegExp(name) })
  await row('job-7').getByText('CrashLoopBackOff').waitFor()

  await explorer.getByRole('searchbox').fill('web')
  // `web` matches `web-1` only. Waiting for the other row to go shows that the filter has taken
  // effect.
  await row('job-7').waitFor({ state: 'detached' })
  await sidebar.getByRole('button', { name: 'Deployments' }).click()
  // `shop-front` does not contain `web`, so the row appears only if the filter is not carried over
  // to another type.
  await row('shop-front').waitFor()
  // A type entered by hand has to lead to the same list as the button did.
  await sidebar.getByPlaceholder('Resource type').fill('pods')
  await page.keyboard.press('Enter')

  await row('web-1').getByRole('button').click()
  await explorer.getByRole('button', { name: 'Load YAML' }).click()
  const editor = explorer.getByRole('textbox', { name: 'Kubernetes manifest' })
  await expect.poll(() => editor.inputValue()).toContain('name: web-1')
  await explorer.getByRole('button', { name: 'Diff against cluster' }).click()
  await explorer.getByText('- one').waitFor()
  // Replaces the whole manifest, and leaves no line break at the end.
  await editor.fill('kind: Pod # changed')
  await explorer.getByRole('button', { name: 'Apply', exact: true }).click()
  await explorer.getByRole('button', { name: 'Continue' }).click()
  await explorer.getByText('configured').waitFor()
  expect(readFileSync(join(home, 'applied'), 'utf8')).toBe('kind: Pod # changed')

  await explorer.getByRole('tab', { name: 'Explorer' }).click()
  await explorer.getByRole('button', { name: 'Open terminal' }).click()
  await explorer.locator('.xterm-rows').getByText('pod shell').waitFor()
  // Goes to the terminal without a click, so the terminal must have taken the focus when it
  // opened.
  await page.keyboard.type('peas\n')
  // The echo of the keys alone would show `peas`. With `heard` before it, the line has been to the
  // program and back.
  await explorer.locator('.xterm-rows').getByText('heard peas').waitFor()
  // The script ends with 3, a code that neither success nor a common failure would give, so it
  // must have come from the program.
  await explorer.getByText('Session ended (exit 3)').waitFor()

  const asked = readFileSync(join(home, 'asked'), 'utf8').split('\n')
  // The list holds one whole call per entry, so context, namespace and the order of the arguments
  // must all match exactly.
  expect(asked).toContain('--context=staging --namespace=shop get pods/web-1 -o yaml')
})
