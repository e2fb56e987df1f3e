/** What the workspace of terminals names and says. */
import { defineMessages } from '@zarvo/ui/messages'

/**
 * Both languages carry the same keys, and a function in one takes the same argument in the other.
 * Limits come in as arguments, so changing one needs no new text.
 */
export const layoutMessages = defineMessages({
  'en-US': {
    terminals: {
      // The index is shown as given: 1 makes "Terminal 1", so a caller that counts from 0 has to
      // add one.
      terminal: (index: number) => `Terminal ${index}`,
      view: (index: number) => `View ${index}`,
      noDesk: 'Choose a Desk before creating a terminal.',
      noDeskForView: 'Choose a Desk before creating a view.',
      // `max` is the limit itself, counted over the whole project and not for one Desk.
      full: (max: number) =>
        `Maximum ${max} running terminals across this project. Stop a terminal before starting another.`,
      notReady: 'The Desk checkout is not ready. Wait for it to load before opening a terminal.',
      viewGone: 'The target view is no longer in this Desk. Reopen the agent from its AI Chat.',
      // One text covers two causes, a checkout that is not ready and a lack of free terminals, so
      // it names both remedies.
      agentBlocked: (max: number) =>
        `Cannot open the agent terminal. Check the Desk checkout and free a terminal slot (maximum ${max} running terminals).`,
      // This limit counts for one Desk: 8 gives "This Desk has 8 views."
      views: (max: number) => `This Desk has ${max} views. Remove a view before creating another.`,
    },
  },
  'pt-BR': {
    terminals: {
      terminal: (index: number) => `Terminal ${index}`,
      view: (index: number) => `Visão ${index}`,
      noDesk: 'Escolha um Desk antes de criar um terminal.',
      noDeskForView: 'Escolha um Desk antes de criar uma visão.',
      full: (max: number) =>
        `Máximo de ${max} terminais em execução neste projeto. Pare um terminal antes de iniciar outro.`,
      notReady:
        'O checkout do Desk não está pronto. Espere ele carregar antes de abrir um terminal.',
      viewGone: 'A visão de destino não está mais neste Desk. Reabra o agente pelo AI Chat dele.',
      agentBlocked: (max: number) =>
        `Não foi possível abrir o terminal do agente. Verifique o checkout do Desk e libere um terminal (máximo de ${max} em execução).`,
      views: (max: number) => `Este Desk tem ${max} visões. Remova uma antes de criar outra.`,
    },
  },
})
