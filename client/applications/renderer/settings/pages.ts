/** The page of each section of Settings that this window has; a section without one is not listed. */
import { AccountSettings } from '@zarvo/features/account'
import type { BuiltinSection } from '@zarvo/features/settings'
import type { Component } from 'vue'
import AppearancePage from './AppearancePage.vue'
import ArchivePage from './ArchivePage.vue'
import CommunityPluginsPage from './CommunityPluginsPage.vue'
import CorePluginsPage from './CorePluginsPage.vue'
import GeneralPage from './GeneralPage.vue'
import InterfacePage from './InterfacePage.vue'
import ShortcutsPage from './ShortcutsPage.vue'

export const pages: Partial<Record<BuiltinSection, Component>> = {
  account: AccountSettings,
  general: GeneralPage,
  appearance: AppearancePage,
  interface: InterfacePage,
  'work-archive': ArchivePage,
  shortcuts: ShortcutsPage,
  'core-plugins': CorePluginsPage,
  'community-plugins': CommunityPluginsPage,
}

export const offeredSections = Object.keys(pages) as BuiltinSection[]
