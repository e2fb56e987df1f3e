/*
 * Holds the sentences the plugin manager shows, in American English and Brazilian Portuguese. The
 * export is a function, and presentView takes the texts it returns, of which it throws
 * viewUnavailable. Sentences that mention a plugin or prefix are functions that put the given
 * strings into place.
 */
import { defineMessages } from '@zarvo/ui/messages'

/**
 * The 32 in profileLimit is written out in both languages, so a changed limit has to be changed in
 * each sentence.
 */
export const pluginManagerMessages = defineMessages({
  'en-US': {
    notInstalled: 'Plugin is not installed.',
    tooManyInstalled: 'Too many installed plugins in this profile.',
    profileLimit: 'This profile supports up to 32 plugins.',
    builtins: 'Only plugins bundled with Zarvo can use built-in handlers or kinds.',
    bundledAccess:
      'Only plugins bundled with Zarvo can use network access, usage events or imports.',
    // Given 'Notes', 'notes' and 'Tasks', it reads "Notes's agent tools would share the prefix
    // notes with Tasks."
    toolPrefix: (plugin: string, prefix: string, other: string) =>
      `${plugin}'s agent tools would share the prefix ${prefix} with ${other}.`,
    enableForTheme: 'Enable the plugin before selecting its theme.',
    enableFirst: 'Enable this plugin first.',
    viewUnavailable: 'Plugin view is unavailable.',
    coreRemove: 'Core plugins ship with Zarvo and can’t be uninstalled. Turn it off instead.',
    coreReplace: (plugin: string) =>
      `${plugin} is a core plugin that ships with Zarvo, so a package can’t replace it.`,
  },
  'pt-BR': {
    notInstalled: 'O plugin não está instalado.',
    tooManyInstalled: 'Há plugins instalados demais neste perfil.',
    profileLimit: 'Este perfil aceita até 32 plugins.',
    builtins: 'Só plugins incluídos no Zarvo podem usar handlers ou tipos integrados.',
    bundledAccess:
      'Só plugins incluídos no Zarvo podem usar acesso à rede, eventos de uso ou importações.',
    // All three arguments are strings, so the compiler would not notice if their order differed
    // from the English entry.
    toolPrefix: (plugin, prefix, other) =>
      `As ferramentas de agente de ${plugin} usariam o mesmo prefixo ${prefix} que as de ${other}.`,
    enableForTheme: 'Ative o plugin antes de escolher o tema dele.',
    enableFirst: 'Ative este plugin primeiro.',
    viewUnavailable: 'A visualização do plugin está indisponível.',
    coreRemove:
      'Os plugins principais vêm com o Zarvo e não podem ser desinstalados. Desative o plugin.',
    coreReplace: (plugin) =>
      `${plugin} é um plugin principal que vem com o Zarvo, então nenhum pacote pode substituí-lo.`,
  },
})
