/** The account feature's Brazilian Portuguese texts. */
import { counted } from './counted.ts'
import type { english } from './en-US.ts'

/**
 * Both fromElsewhere and fromHere use this sentence under 'no-longer-applies', so an edit here
 * changes the two lists at once. It speaks of "sua alteração" in each of them, although the other
 * texts in fromElsewhere speak of the change of another device; the wording therefore has to make
 * sense in both places. The short list has a phrase of its own for the same reason.
 */
const noLongerFits =
  'Sua alteração não se encaixa mais depois de uma alteração de outro dispositivo.'

/**
 * The type comes from the English texts, so a key that is missing here or has no English
 * counterpart fails to compile, and functions take their parameter types from there. It is a type
 * import, so this module does not load the English texts when it runs. Translate values only; the
 * keys have to stay as they are in English. Some texts belong together: challenge.failed stops in
 * the middle of a sentence that challenge.retry ends, so the two must be translated as one.
 */
export const portuguese: typeof english = {
  signIn: {
    back: 'Voltar',
    titles: {
      'sign-in': 'Entre no Zarvo',
      'sign-up': 'Crie sua conta do Zarvo',
      reset: 'Redefina sua senha',
      'check-email': 'Verifique seu e-mail',
      'reset-sent': 'Verifique seu e-mail',
      browser: 'Continue no navegador',
    },
    confirm: {
      'sign-in': 'Entrar',
      'sign-up': 'Criar conta',
      reset: 'Enviar link',
      'check-email': 'Entrar',
      'reset-sent': 'Voltar para a entrada',
      browser: 'Abrir o navegador de novo',
    },
    resetLead: 'Digite o e-mail da sua conta. O Zarvo envia um link para criar uma nova senha.',
    // The address goes into the sentence exactly as it is passed. The text gives two steps in a
    // fixed order, first open the link and then sign in, because opening the link only confirms
    // the address and does not replace signing in.
    linkSent: (email) =>
      `O Zarvo enviou um link para ${email}. Abra-o para confirmar seu endereço e depois entre.`,
    // This gives the same two steps as linkSent, but opens with what is still to be done, since it
    // speaks of a link that was sent before. The failure 'email-not-verified' says nearly the same
    // without naming an address, so keep the wording of the two alike.
    unconfirmed: (email) =>
      `Confirme ${email} primeiro: abra o link que o Zarvo enviou para esse endereço e depois entre.`,
    // The sentence stays conditional on purpose of meaning: it is true whether or not an account
    // uses the address. Without the opening "Se", it would claim that an account exists and that a
    // message was sent. It names the address so that a typing mistake can be noticed.
    resetSent: (email) =>
      `Se uma conta usa ${email}, o Zarvo enviou para lá um link para criar uma nova senha.`,
    mailInFile:
      'A nuvem do Zarvo está neste computador e não envia e-mails. Ela gravou o seu em um arquivo; abra o link para definir uma nova senha.',
    // Unlike resetSent, this says outright that no account has the address, and limits that to
    // this computer. That matches mailInFile, which describes a cloud that runs on this computer
    // and writes its mail to a file. The parameter's type is written out here, but the function is
    // still checked against the English one.
    noMail: (email: string) => `Nenhuma conta neste computador usa ${email}.`,
    // The provider's name follows "com" without an article, so the sentence reads well whatever
    // the gender of the name. Pass the name as people know it, not an identifier, because it is
    // shown unchanged.
    inBrowser: (provider) =>
      `Termine de entrar com ${provider} no seu navegador. O Zarvo abre assim que você concluir.`,
    // As in inBrowser, no article stands before the name: a provider called X gives "Continuar com
    // X". Adding "o" or "a" would be wrong for some of the names.
    continueWith: (provider) => `Continuar com ${provider}`,
    lastUsed: 'Último usado',
    firstTime: 'Entrar com um provedor pela primeira vez cria sua conta.',
    or: 'ou',
    email: 'E-mail',
    password: 'Senha',
    passwordHint: 'Use pelo menos 8 caracteres.',
    forgot: 'Esqueceu a senha?',
    noAccount: 'Ainda não tem conta?',
    createAccount: 'Criar uma conta',
    hasAccount: 'Já tem uma conta?',
    signIn: 'Entrar',
    sendAgain: 'Enviar o link de novo',
    anotherEmail: 'Usar outro e-mail',
    sentAgain: 'Enviado. Confira sua caixa de entrada e também a pasta de spam.',
    note: 'O Zarvo guarda seu acesso no Cofre deste dispositivo.',
    emailTaken: 'Uma conta já usa esse e-mail. Entre com a senha dela.',
    failures: {
      'invalid-credentials':
        'Esse e-mail e essa senha não correspondem a uma conta. Confira os dois ou escolha “Esqueceu a senha?”.',
      'email-not-verified': 'Confirme seu e-mail primeiro: abra o link que o Zarvo enviou.',
      'password-too-short': 'Use uma senha de pelo menos 8 caracteres.',
      'password-too-long': 'Use uma senha de no máximo 128 caracteres.',
      'rate-limited': 'Tentativas demais. Espere um minuto e tente de novo.',
      'challenge-failed':
        'O Zarvo não conseguiu confirmar que o pedido veio de uma pessoa. Espere a verificação terminar e tente de novo.',
      'provider-failed': 'A entrada com o provedor não foi concluída. Tente de novo.',
      'provider-email-unverified':
        'Essa conta não confirma o endereço de e-mail para o Zarvo. Entre de outra forma.',
      cancelled: 'A entrada foi cancelada.',
      expired: 'Essa entrada demorou demais. Tente de novo.',
      unreachable:
        'Não foi possível acessar a nuvem do Zarvo. Verifique sua conexão e tente de novo.',
      unavailable: 'O Zarvo não conseguiu fazer isso agora. Tente de novo mais tarde.',
    },
  },
  challenge: {
    title: 'Verificação do Zarvo de que uma pessoa está pedindo',
    failed: 'A verificação do Zarvo não terminou. Verifique sua conexão e',
    retry: 'tente de novo',
  },
  preparing: {
    title: 'Conteúdo neste computador',
    // Both values are put in as whole phrases, number and noun together, because the sentence adds
    // no noun of its own. The desks and items texts below supply such nouns: "1 Desk" and "1 item"
    // give "Este computador tem 1 Desk e 1 item salvos antes de você entrar." The plural "salvos"
    // is right even then, since it agrees with the two phrases together.
    summary: (desks, items) =>
      `Este computador tem ${desks} e ${items} salvos antes de você entrar.`,
    desks: counted('1 Desk', 'Desks'),
    items: counted('1 item', 'itens'),
    question: 'Adicionar tudo à sua conta, para que sincronize como o resto, ou deixar à parte?',
    note: 'O Zarvo guarda um backup de tudo nos dois casos. O que fica à parte permanece na pasta de backups do Zarvo e pode ser restaurado manualmente.',
    setAside: 'Deixar à parte',
    join: 'Adicionar à minha conta',
    offline:
      'Não foi possível acessar a nuvem do Zarvo. Seu conteúdo chega a este computador na primeira conexão depois de você entrar.',
    failed: 'Não foi possível preparar seu conteúdo neste computador.',
    retry: 'Tentar de novo',
    signOut: 'Sair',
  },
  removed: {
    title: 'Este computador foi removido da sua conta',
    lead: 'Outro dispositivo o removeu, por isso ele não sincroniza mais. Seu conteúdo está seguro na nuvem do Zarvo.',
    unsent: counted(
      '1 alteração feita neste computador não chegou à nuvem do Zarvo. Exporte-a para guardar uma cópia e depois saia.',
      'alterações feitas neste computador não chegaram à nuvem do Zarvo. Exporte-as para guardar uma cópia e depois saia.',
    ),
    allSent:
      'Tudo o que foi feito neste computador chegou à nuvem. Saia e entre de novo para usar o Zarvo aqui.',
    note: 'Sair apaga a cópia do seu conteúdo neste computador. Uma cópia do que não chegou à nuvem fica na pasta de backups do Zarvo.',
    export: 'Exportar alterações',
    signOut: 'Sair',
    exportFailed: 'Não foi possível exportar as alterações. Tente de novo.',
  },
  attention: {
    untitled: 'Algo que foi excluído aqui',
    fromElsewhere: {
      partial: 'Só parte da alteração de outro dispositivo chegou a este.',
      'other-store': 'A alteração de outro dispositivo pertence a outro conteúdo.',
      'missing-desk':
        'A alteração de outro dispositivo precisa de um Desk que não está neste dispositivo.',
      'missing-parent':
        'A alteração de outro dispositivo precisa de uma pasta que não está neste dispositivo.',
      cycle: 'A alteração de outro dispositivo colocaria o item dentro dele mesmo.',
      'missing-document':
        'A alteração de outro dispositivo precisa de um documento que ainda não está neste dispositivo.',
      'policy-mismatch':
        'A alteração de outro dispositivo daria ao item um acesso que não combina com o lugar onde ele está.',
      forbidden: 'A alteração de outro dispositivo não foi permitida para a conta dele.',
      'base-content':
        'A alteração de outro dispositivo colocaria o item onde ele não pode ficar: uma base guarda só registros e Ruzavures.',
      'record-fields':
        'A alteração de outro dispositivo não se encaixa nos Ruzavures deste registro.',
      invalid: 'A alteração de outro dispositivo quebraria o item.',
      'no-longer-applies': noLongerFits,
    },
    fromHere: {
      partial: 'Só parte da sua alteração chegou à nuvem.',
      'other-store': 'Sua alteração pertence a outro conteúdo.',
      'missing-desk': 'Sua alteração precisa de um Desk que a nuvem não tem mais.',
      'missing-parent': 'Sua alteração precisa de uma pasta que a nuvem não tem mais.',
      cycle: 'Sua alteração colocaria o item dentro dele mesmo.',
      'missing-document': 'Sua alteração precisa de um documento que a nuvem ainda não tem.',
      'policy-mismatch':
        'Sua alteração daria ao item um acesso que não combina com o lugar onde ele está.',
      forbidden: 'Você não pode mais alterar isto. Peça a alguém que gerencia o item.',
      'base-content':
        'Sua alteração colocaria o item onde ele não pode ficar: uma base guarda só registros e Ruzavures.',
      'record-fields':
        'Sua alteração não se encaixa nos Ruzavures deste registro: confira o Ruzavure principal, o nome e os valores.',
      invalid: 'Sua alteração quebraria o item.',
      'no-longer-applies': noLongerFits,
    },
    short: {
      partial: 'Só parte está aqui',
      'other-store': 'É de outro lugar',
      'missing-desk': 'O Desk não está aqui',
      'missing-parent': 'A pasta não está aqui',
      cycle: 'Ficaria dentro dele mesmo',
      'missing-document': 'Documento ainda não está aqui',
      'policy-mismatch': 'O acesso não combina',
      forbidden: 'Não permitido',
      'base-content': 'Não permitido em uma base',
      'record-fields': 'Não se encaixa nos Ruzavures',
      invalid: 'Quebraria o item',
      'no-longer-applies': 'Não se encaixa mais',
    },
    retry: 'Tentar de novo',
    discard: 'Descartar minha alteração',
    keep: 'Manter a versão deste dispositivo',
    export: 'Exportar as duas versões…',
    exportFailed: 'O Zarvo não conseguiu exportar as duas versões. Tente de novo.',
    stillOpen:
      'Ainda não se encaixa. Mantenha a versão atual ou tente de novo quando chegarem mais alterações.',
  },
  statusItem: {
    name: 'Sincronização',
    // The state comes after a colon, so it needs no agreement with the rest and can keep its
    // capital letter, as the texts in sync.states have: "Sincronizado" gives "Sincronização:
    // Sincronizado".
    label: (state) => `Sincronização: ${state}`,
    offline: 'Offline',
    // The count arrives as text that is ready to show, so it is compared with the string '1' and
    // not with a number. Exactly '1' takes the singular, and anything else takes the plural: '12'
    // gives "Offline · 12 itens esperando", and '0' would give "Offline · 0 itens esperando". Only
    // the noun changes, as "esperando" has one form for both. The word "Offline" is repeated here,
    // so a change to the plain offline text above has to be made in both branches too.
    offlineWaiting: (shown) =>
      shown === '1' ? 'Offline · 1 item esperando' : `Offline · ${shown} itens esperando`,
    needAttention: counted('1 item precisa de atenção', 'itens precisam de atenção'),
    offlineDetail: 'As alterações ficam aqui e sincronizam quando você se reconectar',
    attentionDetail: 'Algumas alterações não puderam ser unidas; as duas versões foram mantidas',
    attentionGroup: 'Precisa de atenção',
    waitingGroup: 'Esperando para sincronizar',
    // The title is inserted without quotation marks or an article, because its gender and number
    // are not known here. A title such as "Notas" gives "O que fazer com Notas".
    whatToDo: (title) => `O que fazer com ${title}`,
    // This follows the rule of offlineWaiting: the count is text, and only '1' selects the
    // singular. So '1' gives "Mais 1 item" and '3' gives "Mais 3 itens". "Mais" comes first in
    // both, which keeps the number next to its noun.
    more: (shown) => (shown === '1' ? 'Mais 1 item' : `Mais ${shown} itens`),
    settings: 'Configurações de sincronização…',
  },
  sync: {
    states: {
      preparing: 'Preparando',
      synced: 'Sincronizado',
      syncing: 'Sincronizando',
      offline: 'Offline',
      'needs-attention': 'Precisa de atenção',
      removed: 'Removido',
    },
    failures: {
      'signed-out': 'Entre no Zarvo neste dispositivo e tente de novo.',
      offline: 'Não foi possível acessar a nuvem do Zarvo. Verifique sua conexão e tente de novo.',
      cloud:
        'A nuvem do Zarvo teve um problema e não conseguiu concluir. Tente de novo daqui a pouco.',
      pending:
        'Algumas alterações deste dispositivo ainda não estão na nuvem. Reconecte-se para sincronizá-las e tente de novo.',
      refused:
        'A nuvem do Zarvo não aceitou isso deste dispositivo. Tente de novo; se continuar acontecendo, saia e entre de novo aqui.',
      unexpected: 'A sincronização não conseguiu concluir isso neste dispositivo. Tente de novo.',
    },
  },
  menu: {
    account: 'Conta do Zarvo',
    // The colon avoids a choice between "de", "do" and "da" before the person. It begins with the
    // same words as the account text above, so the two should be changed together.
    accountOf: (person) => `Conta do Zarvo: ${person}`,
    manage: 'Gerenciar conta…',
    signOut: 'Sair',
  },
  settings: {
    picture: 'Foto',
    pictureDescription: 'PNG, JPEG, WebP ou GIF. O Zarvo corta em formato quadrado.',
    // A plain "de" without an article fits a name of either gender. The name is not checked for
    // being empty, and an empty one would leave the phrase hanging after "de", so the caller has
    // to pass something to show.
    pictureOf: (name) => `Foto de ${name}`,
    change: 'Alterar…',
    remove: 'Remover',
    pictureErrors: {
      unreadable:
        'O Zarvo não consegue ler esse arquivo como imagem. Use um PNG, JPEG, WebP ou GIF.',
      tooDetailed: 'Essa imagem tem detalhes demais para caber. Tente outra.',
    },
    name: 'Nome',
    nameDescription: 'Como o Zarvo mostra você. Sem um nome, o Zarvo mostra seu e-mail.',
    namePlaceholder: 'Seu nome',
    save: 'Salvar',
    email: 'E-mail',
    emailDescription: 'O e-mail com que você entra. O Zarvo envia para ele os links de nova senha.',
    sync: 'Sincronização',
    syncDescription: 'As alterações nos seus Desks são salvas na nuvem do Zarvo.',
    pending: counted('1 alteração ainda não está na nuvem', 'alterações ainda não estão na nuvem'),
    attention: counted('1 alteração precisa de atenção', 'alterações precisam de atenção'),
    attentionDescription:
      'Elas não puderam ser unidas às alterações dos seus outros dispositivos, e as duas versões foram mantidas. Tente cada uma de novo, mantenha a versão atual ou exporte as duas antes.',
    device: 'Este dispositivo',
    signOut: 'Sair',
    signOutDescription:
      'Seu conteúdo permanece na nuvem do Zarvo. Depois que tudo o que foi feito aqui sincronizar, a cópia neste computador é apagada; os backups dela ficam na pasta de backups do Zarvo. Seu celular e seus servidores pareados continuam pareados, então ao entrar de novo você continua de onde parou.',
    signOutAnyway: 'Sair mesmo assim',
    signOutAnywayTitle: 'Sair mesmo assim?',
    unsent: counted(
      '1 alteração feita neste computador ainda não chegou à nuvem do Zarvo. Sair agora guarda uma cópia dela na pasta de backups do Zarvo e depois apaga a cópia do seu conteúdo neste computador.',
      'alterações feitas neste computador ainda não chegaram à nuvem do Zarvo. Sair agora guarda uma cópia delas na pasta de backups do Zarvo e depois apaga a cópia do seu conteúdo neste computador.',
    ),
  },
}
