/** The Brazilian Portuguese texts of this device's execution environment. */
import type { english } from './en-US.ts'

/**
 * The annotation holds this object to the shape of the English one: a key that is missing here, or
 * one that English lacks, is a type error. A new text therefore goes into both files in the same
 * change. The English values count as plain strings, so the wording itself is free, and an
 * untranslated text would pass unnoticed. The import is for types only and is erased, so this
 * module doesn't load the English texts when it runs.
 */
export const portuguese: typeof english = {
  status: {
    unobserved: 'A execução neste dispositivo ainda não foi observada.',
    unreachable: 'O ponto de execução deste dispositivo está indisponível.',
    disconnected: 'Conecte este dispositivo para usar seus agentes e terminais.',
    otherEndpoint: 'O ponto de execução original está indisponível. Seus vínculos foram mantidos.',
    connecting: 'Conectando o ambiente de execução deste dispositivo…',
    recovering: 'Reconectando a este dispositivo…',
    stages: {
      checking: 'Verificando a conexão…',
      connecting: 'Conectando a este dispositivo…',
      preparing: 'Iniciando agentes e terminais…',
    },
    foreignResource: 'Este recurso pertence ao seu ponto de execução original.',
    unverified: 'A disponibilidade de execução não foi verificada.',
  },
  navigation: {
    local: 'Este dispositivo',
    otherEndpoint: 'Outro ponto de execução',
    connectFirst: 'Conecte este dispositivo antes de abrir seus agentes e terminais.',
    deadline:
      'A execução neste dispositivo não terminou de conectar em 60 segundos. Ela ainda pode estar iniciando; verifique de novo antes de tentar outra vez.',
  },
  connection: {
    steps: {
      checking: 'Verificando a conexão',
      connecting: 'Conectando a este dispositivo',
      preparing: 'Iniciando agentes e terminais',
    },
    updateRequired: 'Atualização necessária',
    reviewExplanation:
      'A execução neste dispositivo foi iniciada por outra versão do Zarvo. Revise o que uma reinicialização afeta antes de continuar.',
    reviewRestart: 'Revisar reinicialização',
    reconnecting: 'Reconectando…',
    connecting: 'Conectando…',
    recoveringExplanation:
      'A conexão com este dispositivo foi interrompida. O Zarvo está se reconectando à mesma execução por até 30 segundos; ele nunca inicia terminais ou agentes substitutos.',
    slowStart:
      'A execução neste dispositivo está demorando mais que o normal para iniciar. O Zarvo continua esperando por até um minuto.',
    slow: 'Isso está demorando mais que o normal. O Zarvo continua esperando por até um minuto.',
    connected: 'Conectado',
    environmentConnectedExplanation: 'Este dispositivo está executando seus agentes e terminais.',
    disconnected: 'Desconectado',
    disconnectedDesktop:
      'Este dispositivo está desconectado. O Zarvo continua desconectado até você conectá-lo de novo; seu Desk e o conteúdo dele não são afetados.',
    disconnectedBrowser:
      'Este navegador alcança a execução neste dispositivo pela ponte local. Conectar a inicia ou se vincula a ela.',
    connectLocal: 'Reconectar',
    unavailable: 'Indisponível',
    checkAgain: 'Verificar de novo',
    retry: 'Tentar novamente',
    bridgeUnavailable:
      'Este navegador não tem uma ponte local autorizada e por isso não alcança a execução neste dispositivo. Notas e arquivos continuam funcionando.',
    browserSetup: {
      open: 'Inicie o Zarvo em um terminal neste dispositivo e abra o endereço que ele mostra.',
      pairing:
        'Abrir o aplicativo para computador não vincula este navegador; a página precisa vir da ponte.',
      afterwards: 'Depois escolha Verificar de novo.',
    },
    stopped: 'Parada',
    stoppedExplanation:
      'A execução não está ativa neste dispositivo. Iniciá-la ativa o serviço de execução do Zarvo; terminais e agentes que pararam não são retomados automaticamente.',
    startLocal: 'Iniciar execução',
    unreachable: 'A execução neste dispositivo está ativa, mas não responde.',
    notAuthorized: 'Não autorizado',
    unauthorizedDesktop:
      'A execução neste dispositivo recusou a credencial desta janela. Reinicie o Zarvo para obter uma nova.',
    unauthorizedBrowser:
      'A ponte local recusou a credencial desta página. Recarregue a página pela ponte para obter uma nova.',
    needsConfirmation: 'Precisa de confirmação',
    identityMismatch:
      'O servidor deste dispositivo não corresponde mais à sua conexão salva. Você pode usá-lo para novas sessões. Agentes, terminais e pastas existentes continuam vinculados ao servidor original.',
    useThisServer: 'Usar este servidor',
    incompatible:
      'A execução neste dispositivo foi iniciada por outra versão do Zarvo. Atualize o Zarvo ou reinicie a execução pela versão que a iniciou.',
    timeout:
      'A execução neste dispositivo não terminou de conectar em um minuto. Ela ainda pode estar iniciando, então o Zarvo verifica de novo antes de outra tentativa.',
    // The parameter has no type of its own because the annotation above supplies it: string, from
    // the English function. The reason is inserted untranslated, so the second half of the
    // sentence is in whatever language the caller got it in. As in English, no full stop follows
    // it: 'tempo esgotado.' ends the text as "não puderam iniciar: tempo esgotado."
    workAttachment: (reason) =>
      `Este dispositivo está acessível, mas seus agentes e terminais não puderam iniciar: ${reason}`,
    notConnected: 'Não conectado',
    notConnectedExplanation:
      'Este dispositivo está disponível. Conecte-o para usar seus agentes e terminais.',
  },
  statusControl: {
    name: 'Este dispositivo',
    // Must stay a function of one string, as in English, though the order of the words is free.
    // The label comes before a full stop, so 'Conectado' gives "Este dispositivo: Conectado.
    // Mostrar detalhes da conexão". Labels taken from the connection texts above fit as they
    // stand, since they are short states such as 'Parada' or 'Indisponível'.
    label: (label) => `Este dispositivo: ${label}. Mostrar detalhes da conexão`,
    // Holds no words of its own, only the order and the separator, so it gives the same result as
    // the English function for the same arguments. 'Parada' and 'A execução não está ativa.'
    // become "Parada · A execução não está ativa." It still has to be present, because the shared
    // type asks for it.
    title: (label, explanation) => `${label} · ${explanation}`,
  },
}
