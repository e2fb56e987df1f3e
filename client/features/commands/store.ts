import { defineStore } from 'pinia'
import { shallowRef } from 'vue'

export interface CoreCommand {
  /** At most one command is held under an id. */
  id: string
  /** Read each time that commands are listed, so that it follows the language. */
  title: () => string
  /** For the palette to show, such as `Mod+,`; the window binds its keys itself. */
  keybinding?: string
  /** More words that the command is found by, separated by blanks. */
  keywords?: () => string
  run: () => unknown
}

export interface ListedCommand {
  id: string
  title: string
  keybinding?: string
  keywords?: string
}

export const useCommandsStore = defineStore('commands', () => {
  const commands = shallowRef<readonly CoreCommand[]>([])

  /** Offers a command in the place of one with its id, and answers how to take it back. */
  function register(command: CoreCommand): () => void {
    commands.value = [...commands.value.filter(({ id }) => id !== command.id), command]
    return () => {
      commands.value = commands.value.filter((registered) => registered !== command)
    }
  }

  const list = (): ListedCommand[] =>
    commands.value.map(({ id, title, keybinding, keywords }) => ({
      id,
      title: title(),
      ...(keybinding && { keybinding }),
      ...(keywords && { keywords: keywords() }),
    }))

  /** Resolves when the command has done its work, and fails as it does. */
  async function run(id: string): Promise<void> {
    const command = commands.value.find((registered) => registered.id === id)
    if (!command) throw new Error('Unknown command.')
    await command.run()
  }

  return { commands, register, list, run }
})
