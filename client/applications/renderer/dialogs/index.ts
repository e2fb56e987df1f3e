/**
 * The dialogs over the window, from back to front. Each shows itself while a service asks for it, and
 * loads then.
 */
import { ContentMoveConfirm } from '@zarvo/features/content'
import type { Component } from 'vue'
import ConnectionDialog from './ConnectionDialog.vue'
import NewSessionDialog from './NewSessionDialog.vue'
import PluginViewDialog from './PluginViewDialog.vue'
import SaveToDeskDialog from './SaveToDeskDialog.vue'
import SettingsDialog from './SettingsDialog.vue'
import ShortcutDialog from './ShortcutDialog.vue'

export const dialogs: Component[] = [
  ContentMoveConfirm,
  SaveToDeskDialog,
  ShortcutDialog,
  ConnectionDialog,
  NewSessionDialog,
  PluginViewDialog,
  SettingsDialog,
]
