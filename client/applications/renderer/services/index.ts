/**
 * Everything that the window makes once, before it first draws. Each service has a file of its own and
 * is made on one line here; it is given the earlier ones that it uses, and reads a later one through a
 * function when it is called.
 */
import { inject, type InjectionKey } from 'vue'
import { createDeskChooser } from './choose-desk.ts'
import { offerCommands } from './commands.ts'
import { watchConnection } from './connection.ts'
import { createContent } from './content.ts'
import { createEnvironments } from './environments.ts'
import { provideFileIcons } from './file-icons.ts'
import { createFolder } from './folder.ts'
import { createHomeTerminals } from './home-terminals.ts'
import { createNewSession } from './new-session.ts'
import { offerBrokers } from './offer-brokers.ts'
import { followOpenLinks } from './open-links.ts'
import { createPluginViews } from './plugin-views.ts'
import { createPlugins } from './plugins.ts'
import { createRegions } from './regions.ts'
import { provideSavedViews } from './saved-views.ts'
import { createSettings } from './settings.ts'
import { createShortcuts } from './shortcuts.ts'
import { createStart } from './start.ts'
import { createTerminals } from './terminals.ts'
import { createUsageContext } from './usage.ts'
import { createWorkContent } from './work-content.ts'

export type Services = ReturnType<typeof createServices>

export function createServices() {
  provideFileIcons()
  watchConnection()
  const start = createStart()
  const regions = createRegions()
  const content = createContent(start)
  const workContent = createWorkContent(content, () => plugins)
  followOpenLinks(content, workContent, () => plugins)
  const settings = createSettings()
  const pluginViews = createPluginViews(regions, settings)
  const usage = createUsageContext()
  const chooseDesk = createDeskChooser(content, regions)
  const plugins = createPlugins(start, content, chooseDesk, {
    ...pluginViews.services,
    ...offerBrokers(content, workContent, chooseDesk, regions, usage, () => folder.reach()),
  })
  provideSavedViews(plugins)
  const environments = createEnvironments()
  const terminals = createTerminals(environments, regions)
  const folder = createFolder(environments, regions)
  const newSession = createNewSession(terminals)
  const homeTerminals = createHomeTerminals(environments, terminals, newSession)
  const shortcuts = createShortcuts(content)
  offerCommands({ content, newSession, regions, settings, shortcuts })

  return {
    start,
    regions,
    content,
    workContent,
    plugins,
    pluginViews,
    environments,
    terminals,
    folder,
    newSession,
    homeTerminals,
    settings,
    shortcuts,
    usage,
  }
}

export const servicesKey: InjectionKey<Services> = Symbol('services')

/** The window's services, for what is drawn in it. */
export function useServices(): Services {
  const services = inject(servicesKey)
  if (!services) throw new Error('This belongs into the main window.')
  return services
}
