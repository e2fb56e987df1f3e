/** The texts of the window's own frame. */
import { defineMessages } from '@zarvo/ui/messages'

/**
 * Both languages carry the same tree of keys, so a text added, renamed or removed in one has to
 * change in the other as well. Most leaves are plain strings. A leaf that needs a value is a
 * function, and it must take the same argument in both languages, because callers pass it without
 * knowing which language is shown. Product words such as Zarvo, Desk and Plugin stay as they are
 * inside the Portuguese sentences.
 */
export const shellMessages = defineMessages({
  'en-US': {
    starting: 'Starting Zarvo…',
    preparing: 'Getting your content ready…',
    desks: 'Loading Desks…',
    plugins: {
      source: 'Plugin',
      loading: 'Loading plugins…',
      // The reason comes from the caller and is put in as it stands. The fallback uses || and not
      // ??, so an empty reason is replaced too: '' gives "Plugin storage: unavailable", while
      // 'disk full' gives "Plugin storage: disk full".
      storageFailed: (reason: string) => `Plugin storage: ${reason || 'unavailable'}`,
      desksLoading: 'Your Desks are still loading. Try again in a moment.',
      activityBar: 'Activity Bar is unavailable.',
    },
    errors: 'Errors',
    disconnected: {
      replaced: {
        title: 'Zarvo was updated',
        message:
          'Reload this page to go on. If it stays out, open the link that Zarvo shows in the terminal.',
      },
      ended: {
        title: 'Zarvo was closed',
        message:
          'Start it again and open the link that it shows in the terminal. What you wrote here is kept.',
      },
      reload: 'Reload',
    },
    sidebar: {
      desks: 'Desks & Agents',
      desk: 'Desk',
      backToDesks: 'Back to Desks',
      navigation: 'Desk navigation',
      toggle: 'Sidebar',
      hide: 'Hide sidebar',
      show: 'Show sidebar',
      newTerminal: 'New terminal',
      noTerminals: 'No terminals',
      terminalsWhenConnected: 'Shown when this device is connected',
    },
    contextual: {
      bar: 'Contextual Bar',
      show: 'Show Contextual Bar',
      hide: 'Hide Contextual Bar',
    },
    thisDevice: {
      source: 'This device',
      showDetails: 'Show details',
    },
    statusBar: {
      onlyMe: 'Only me · This device',
      onlyMeSynced: 'Only me · Your devices',
      plugins: 'Plugins',
    },
  },
  'pt-BR': {
    starting: 'Iniciando o Zarvo…',
    preparing: 'Preparando seu conteúdo…',
    desks: 'Carregando os Desks…',
    plugins: {
      source: 'Plugin',
      loading: 'Carregando os plugins…',
      // Same rule as the English text: an empty reason becomes "Armazenamento de plugins:
      // indisponível". Only the fallback word is translated. A reason that is given appears in
      // whatever language it arrived, even within the Portuguese sentence.
      storageFailed: (reason) => `Armazenamento de plugins: ${reason || 'indisponível'}`,
      desksLoading: 'Seus Desks ainda estão carregando. Tente de novo em instantes.',
      activityBar: 'A barra de atividades está indisponível.',
    },
    errors: 'Erros',
    disconnected: {
      replaced: {
        title: 'O Zarvo foi atualizado',
        message:
          'Recarregue esta página para continuar. Se ela não conectar, abra o link que o Zarvo mostra no terminal.',
      },
      ended: {
        title: 'O Zarvo foi fechado',
        message:
          'Inicie-o de novo e abra o link que ele mostra no terminal. O que você escreveu aqui está guardado.',
      },
      reload: 'Recarregar',
    },
    sidebar: {
      desks: 'Desks e Agentes',
      desk: 'Desk',
      backToDesks: 'Voltar aos Desks',
      navigation: 'Navegação do Desk',
      toggle: 'Barra lateral',
      hide: 'Ocultar barra lateral',
      show: 'Mostrar barra lateral',
      newTerminal: 'Novo terminal',
      noTerminals: 'Nenhum terminal',
      terminalsWhenConnected: 'Aparecem quando este dispositivo está conectado',
    },
    contextual: {
      bar: 'Barra contextual',
      show: 'Mostrar barra contextual',
      hide: 'Ocultar barra contextual',
    },
    thisDevice: {
      source: 'Este dispositivo',
      showDetails: 'Mostrar detalhes',
    },
    statusBar: {
      onlyMe: 'Só eu · Este dispositivo',
      onlyMeSynced: 'Só eu · Seus dispositivos',
      plugins: 'Plugins',
    },
  },
})
