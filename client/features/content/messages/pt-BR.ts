/** The content feature's Brazilian Portuguese texts. */
import type { ContentKind } from '@zarvo/content-domain/resources'
import type { english } from './en-US.ts'

/**
 * Both navigation.webLinkInvalid and webLink.invalid take this text, so a change here reaches
 * both.
 */
const ADDRESS_INVALID = 'Digite um endereço http ou https.'

/** A kind's text where one is given, else the note's. */
const byKind =
  (texts: Partial<Record<ContentKind, string>>, note: string) =>
  (kind: ContentKind): string =>
    texts[kind] ?? note

/**
 * Portuguese fuses the preposition with the article, de + o into do and de + a into da, so the
 * whole phrase is kept per kind instead of a bare noun. A page has no entry and falls back to the
 * note's phrase.
 */
const ofKind = byKind(
  {
    folder: 'da pasta',
    file: 'do arquivo',
    'web-link': 'do link da web',
    canvas: 'da página do canvas',
    'work-view': 'da visualização',
  },
  'da nota',
)
/**
 * Lower case because it lands in the middle of a sentence: in noOwners a folder gives “Crie outro
 * Desk para mover esta pasta para ele.”
 */
const thisKind = byKind(
  {
    folder: 'esta pasta',
    file: 'este arquivo',
    'web-link': 'este link da web',
    canvas: 'esta página do canvas',
  },
  'esta nota',
)
/**
 * Capitalised because it opens the sentence in keeps. The words after it there are the same for
 * both genders, so the article is all that has to vary.
 */
const theKind = byKind(
  {
    folder: 'A pasta',
    file: 'O arquivo',
    'web-link': 'O link da web',
    canvas: 'A página do canvas',
  },
  'A nota',
)

/**
 * Here em is fused with the demonstrative, so the callers must not put a preposition before it.
 * Whatever is not a folder is called item, which is masculine for all kinds and needs no further
 * choice.
 */
const unsavedIn = (isFolder: boolean) => (isFolder ? 'nesta pasta' : 'neste item')
/**
 * Handed as it is to both webLink and move, so a Desk's top level is called the same in the two
 * folder choices: “Vendas” becomes “Vendas (nível superior)”.
 */
const topLevel = (desk: string) => `${desk} (nível superior)`

/**
 * Typed by the English texts: a key missing here, or a function that takes other arguments, fails
 * the type check. The parameters below get their types from there too, so a new text starts in the
 * English file.
 */
export const portuguese: typeof english = {
  inbox: 'Geral',
  overview: 'Visão geral',
  canvas: 'Canvas',
  deleteError: 'Excluir',
  icon: {
    label: 'Ícone',
    change: 'Mudar ícone',
  },
  search: {
    groups: {
      docs: 'Notas e arquivos',
      tasks: 'Tarefas',
      events: 'Eventos',
      records: 'Registros',
    },
    repeats: 'Repete',
  },
  eventNotes: {
    journal: 'Diário',
    event: 'Evento',
    events: 'Eventos',
    untitled: 'Evento',
    meetings: 'Reuniões',
    bothWritten:
      'Esta nota já está nas Reuniões do Desk e foi alterada lá. As duas ficam como estão.',
  },
  saveStatus: {
    menu: 'Alterações não salvas',
    // The number comes twice: count picks the form and shown is what gets printed, already
    // formatted by the caller. With 1200 and “1.200” this reads “1.200 alterações não salvas”. The
    // singular writes its own 1 and ignores shown; zero takes the plural.
    label: (count, shown) =>
      count === 1 ? '1 alteração não salva' : `${shown} alterações não salvas`,
    kept: 'Elas ficam neste dispositivo, e o Zarvo continua tentando salvá-las',
    unkept: 'Ainda não guardadas neste dispositivo: mantenha o Zarvo aberto',
    group: 'Não salvas',
    kinds: {
      create: 'Criação',
      edit: 'Edição',
      delete: 'Exclusão',
      rename: 'Novo nome',
      move: 'Mudança de lugar',
    },
    itemActions: (title) => `O que fazer com ${title}`,
    retry: 'Tentar de novo',
    discard: 'Descartar alteração…',
    discardTitle: 'Descartar alteração',
    discardBody: 'Esta alteração não será salva, e o que ela mudou volta a ser como era.',
    discardConfirm: 'Descartar',
  },
  navigation: {
    draftNotRetained: (reason) =>
      `O rascunho não foi guardado neste dispositivo. Mantenha esta janela aberta. ${reason}`,
    // The reason stands between two sentences and no full stop is added after it, so it has to
    // bring its own, as “Full.” does in the tests.
    retrying: (reason) => `Ainda não foi salvo: ${reason} O Zarvo tenta de novo automaticamente.`,
    // Promises that the change is held on this device, so it fits only once that is true; until
    // then unkept is the text, which asks to keep the app open.
    kept: (reason) =>
      `Ainda não foi salvo: ${reason} Sua alteração fica neste dispositivo e é enviada de novo automaticamente.`,
    unkept: (reason) =>
      `Ainda não foi salvo: ${reason} Sua alteração ainda não foi guardada neste dispositivo: mantenha o Zarvo aberto. Ela é enviada de novo automaticamente.`,
    earlierSaving: (title) =>
      `Uma alteração anterior em ${title} ainda não foi salva, por isso esta não foi feita. Tente de novo quando ela for salva.`,
    untitled: 'Sem título',
    webLinkInvalid: ADDRESS_INVALID,
    // The count decides noun, verb and participle together: 1 gives “Uma alteração anterior não
    // foi salva”, 3 gives “3 alterações anteriores não foram salvas”. The reason ends the text, so
    // its own punctuation closes the sentence.
    earlierRejected: (count, reason) =>
      `Salvo neste dispositivo. ${count === 1 ? 'Uma alteração anterior não foi salva' : `${count} alterações anteriores não foram salvas`}: ${reason}`,
    dismissed: 'Alteração descartada',
    draftsBeforeDeleting: (isFolder) =>
      `Salve ou descarte as alterações não salvas ${unsavedIn(isFolder)} antes de excluir.`,
    draftsBeforeMoving: (isFolder) =>
      `Salve ou descarte as alterações não salvas ${unsavedIn(isFolder)} antes de mover.`,
    // Both the copy and the original exist at this point, which is why the text asks to delete the
    // copy before moving again.
    changedWhileMoving: (name) =>
      `“${name}” foi alterado durante a cópia, por isso o original também fica. Exclua a cópia e mova de novo.`,
    workDrafts: 'Salve ou descarte os rascunhos deste Desk antes de excluí-lo.',
    baseDrafts: 'Salve ou descarte os rascunhos dos registros desta base antes de excluí-la.',
    purged: 'Desk excluído permanentemente',
    canvasTitle: (number) => `Página ${number}`,
    // The number of other files picks the ending by index, and Math.min sends everything from two
    // up to the last one: 0 adds nothing, 1 adds the singular, 7 gives index 2 and “Outros 7
    // arquivos”. The endings start with a space because they follow the reason directly. The count
    // must be a whole number of zero or more, else no ending is found and “undefined” would be
    // printed.
    notUploaded: (name, reason, others) => {
      const rest = [
        '',
        ' Outro arquivo também não foi adicionado.',
        ` Outros ${others} arquivos também não foram adicionados.`,
      ]
      return `“${name}” não foi adicionado: ${reason}${rest[Math.min(others, 2)]}`
    },
    // Each answer tells what the reader can do: connect when offline, wait for the other device
    // when the file was not sent yet. Any other problem gets the plain statement without advice,
    // so a new kind of problem lands there until it has a branch.
    fileElsewhere: (problem): string => {
      if (problem === 'offline') {
        return 'Este arquivo ainda não está neste dispositivo. Conecte-se à internet para baixá-lo.'
      }
      return problem === 'not-in-cloud'
        ? 'Este arquivo ainda não está neste dispositivo, e o dispositivo que o adicionou ainda não o enviou. Tente de novo quando ele sincronizar.'
        : 'Este arquivo não está neste dispositivo.'
    },
  },
  status: {
    saving: 'Salvando…',
    attention: 'Precisa de atenção',
    retaining: 'Guardando o rascunho… Mantenha esta janela aberta.',
    retained: 'Rascunho guardado neste dispositivo',
    saved: 'Salvo neste dispositivo',
  },
  presence: {
    otherWindow: 'Outra janela',
  },
  files: {
    tooLarge: 'Escolha um arquivo de até 16 MiB.',
    interrupted: 'A leitura do envio foi interrompida.',
  },
  commentAgents: {
    zarvo: 'Zarvo Agent',
  },
  work: {
    unavailable: 'O conteúdo deste Desk não está disponível.',
    contentUnavailable: 'O conteúdo do Desk não está disponível.',
    enablePlugin: 'Ative o plugin que mostra este conteúdo para abri-lo.',
    task: 'Tarefa',
    enableTasks: 'Ative Tarefas para abrir tarefas.',
    plugin: 'Plugin',
    linkUnavailable:
      'O Zarvo não consegue abrir este link: ele é de algo que esta conta não pode ver, ou o espaço de trabalho dele ainda não chegou a este dispositivo.',
    commentGone: 'O comentário deste link não existe mais; este é o item em que ele estava.',
  },
  workspace: {
    workOverview: (title) => `${title} · Visão geral`,
    remoteTab: (title, environment) => `${title} · ${environment}`,
    unavailable: 'Conteúdo indisponível',
    tabs: 'Abas abertas',
    home: 'Início',
    tabActions: 'Ações da aba',
    noDesk: 'Abra um Desk antes de abrir as visualizações de plugins.',
  },
  panel: {
    editor: 'Editor de conteúdo do Desk',
    welcome: 'Boas-vindas',
    welcomeTitle: 'Seu trabalho começa aqui',
    welcomeDescription:
      'Um Desk é uma unidade de trabalho, como uma oportunidade de venda, um cliente ou um projeto de lançamento. Ele reúne tudo o que contribui para ele: uma Visão geral, documentos, arquivos, canvas e os agentes que trabalham nele.',
    unavailableTitle: 'Este Desk não está disponível',
    firstTitle: 'Crie seu primeiro Desk',
    unavailableDescription:
      'Ele pode ter sido movido, arquivado ou ainda não ter sido carregado. Tente novamente, abra outro Desk ou comece um novo.',
    firstDescription:
      'Dê um nome ao que você quer alcançar. Depois, você pode renomeá-lo e descrever o objetivo na Visão geral.',
    workTitle: 'Título do Desk',
    workPlaceholder: 'ex.: Lançar a página de preços',
    createWork: 'Criar Desk',
    retryLoading: 'Tentar carregar novamente',
    orOpen: 'Ou abra',
    savedHere: 'Só eu · Salvo neste dispositivo',
    syncedHere: 'Só eu · Sincronizado entre os seus dispositivos',
    loadingLabel: 'Carregando conteúdo',
    loading: 'Carregando conteúdo…',
    unavailable: 'Conteúdo indisponível',
    unavailableHint:
      'A referência salva foi mantida. Atualize ou escolha um recurso em Notas e arquivos.',
    refreshContent: 'Atualizar conteúdo',
  },
  tree: {
    newPage: 'Nova nota',
    newFile: 'Novo arquivo',
    newFolder: 'Nova pasta',
    newWebLink: 'Novo link da web',
    copyAddress: 'Copiar endereço',
    upload: 'Enviar arquivo',
    refresh: 'Atualizar',
    rename: 'Renomear',
    move: 'Mover para…',
    delete: 'Excluir',
    newIn: (title) => `Novo em ${title}`,
    options: (title) => `Opções de ${title}`,
    new: 'Novo',
    moreOptions: 'Mais opções',
    // No de is written before the kind, since ofKind brings it: a file gives “Opções do arquivo
    // a.txt”.
    resourceOptions: (kind, title) => `Opções ${ofKind(kind)} ${title}`,
    loading: (title) => `Carregando ${title}…`,
    uploadTo: (title) => `Enviar arquivo para ${title}`,
    deleteTitle: byKind(
      {
        folder: 'Excluir pasta',
        file: 'Excluir arquivo',
        'web-link': 'Excluir link da web',
        canvas: 'Excluir página do canvas',
        'work-view': 'Excluir visualização',
      },
      'Excluir nota',
    ),
    deleteFolder:
      'e tudo o que há nela serão excluídos. As abas abertas se fecham, e os cartões de canvas que apontam para esses itens aparecem como indisponíveis.',
    // The texts start in lower case, in mid-sentence, so they need the item's name or another
    // subject put before them. Canvas pages and views return early because different things happen
    // to what they show.
    deleteResource: (kind): string => {
      if (kind === 'canvas') {
        return 'e seus cartões serão excluídos. Os documentos e arquivos a que eles se referem são mantidos.'
      }
      if (kind === 'work-view') {
        return 'será excluída para todos. O que ela lista fica onde está.'
      }
      // Participle and pronoun are picked as a pair so that they can't disagree: a page gives
      // “excluída” and “a ela”, a web link “excluído” and “a ele”. Of what gets this far only page
      // is treated as feminine, so another feminine kind has to be added to the condition.
      const [deleted, it] = kind === 'page' ? ['excluída', 'a ela'] : ['excluído', 'a ele']
      return `será ${deleted}. As abas abertas se fecham, e os cartões de canvas que se referem ${it} aparecem como indisponíveis.`
    },
    deleteFromHome: (desk) => `Este é o original, em ${desk}: excluí-lo aqui o exclui lá também.`,
    shortcut: 'Atalho',
    shortcutOptions: (title) => `Opções do atalho ${title}`,
    unavailable: 'Indisponível',
    originalDeleted: 'Original excluído',
    shownAbove: 'Mostrado acima',
    open: 'Abrir',
    addShortcut: 'Adicionar atalho em…',
    showOriginal: 'Mostrar original',
    removeShortcut: 'Remover atalho',
    onlyYou: 'Só você vê este atalho',
    cut: 'Recortar',
    copy: 'Copiar',
    paste: 'Colar',
    pasteShortcut: 'Colar atalho',
    selected: (count) => (count === 1 ? '1 selecionado' : `${count} selecionados`),
    // There is no singular form here, nor in deleteMany, so both read right only from two items
    // up; selected handles a single one.
    selectionOptions: (count) => `Opções dos ${count} itens selecionados`,
    select: 'Selecionar',
    done: 'Concluir',
    deleteMany: (count) => `Excluir ${count} itens`,
    deleteManyBody:
      'Eles serão excluídos, as pastas com tudo o que há nelas. As abas abertas se fecham, e os cartões de canvas que se referem a eles aparecem como indisponíveis. Os atalhos entre eles são removidos, e os originais ficam.',
    // The Desk names are printed as they are handed over; joining several of them into one phrase
    // is the caller's part.
    deleteManyHome: (desks) =>
      `Alguns são originais que ficam em ${desks}: excluí-los aqui os exclui lá também.`,
  },
  webLink: {
    heading: 'Novo link da web',
    address: 'Endereço',
    placeholder: 'Cole um endereço da web, como figma.com/design/…',
    hint: 'Ele aparece aqui com o nome da página e abre em uma aba própria.',
    add: 'Adicionar',
    cancel: 'Cancelar',
    invalid: ADDRESS_INVALID,
    open: 'Abrir',
    openHint: 'Abrir no navegador do sistema',
    noViewer:
      'Ative o Navegador em Configurações → Plugins para abrir links da web dentro do Zarvo.',
    label: (title) => `Link da web: ${title}`,
    saveHeading: 'Salvar em um Desk',
    saveHint:
      'Guarde esta página em um Desk como link da web. Ela abre em uma aba própria, com as sessões do Navegador.',
    desk: 'Desk',
    deskLabel: 'Salvar no Desk',
    folder: 'Pasta',
    folderLabel: 'Salvar na pasta',
    topLevel,
    loadingFolders: 'Carregando pastas…',
    save: 'Salvar',
  },
  clipboard: {
    // Has the shape that pasteCopies takes as its suffix. The first copy goes without a number:
    // “Plano” gives “Plano (cópia)” for 1 and “Plano (cópia 2)” for 2. Each n must keep giving a
    // different name, or counting up would never reach a free one.
    copyName: (name, n) => (n === 1 ? `${name} (cópia)` : `${name} (cópia ${n})`),
    gone: 'O que você copiou não está mais disponível.',
    shortcutInside: 'Um atalho aqui só mostraria a si mesmo.',
    widerTitle: (place) => `Colar uma cópia em ${place}?`,
    // Warns of what Copies reports as widens: a copy has the access of the place it is put in, not
    // that of its original.
    widerBody: (name, place) =>
      `A cópia de ${name} recebe o acesso de ${place}, que pode incluir pessoas que não podem abrir o original.`,
    widerConfirm: 'Colar cópia',
    widerBodyMany: (count, place) =>
      `As cópias de ${count} itens recebem o acesso de ${place}, que pode incluir pessoas que não podem abrir os originais.`,
    widerConfirmMany: 'Colar cópias',
  },
  move: {
    current: 'atual',
    topLevel,
    desk: 'Desk',
    label: (name) => `Mover ${name}`,
    heading: (name) => `Mover “${name}”`,
    // The closing “para ele” refers to the Desk and not to the item, so it stays masculine for
    // every kind.
    noOwners: (kind) => `Crie outro Desk para mover ${thisKind(kind)} para ele.`,
    // Only a folder gets the addition about its contents. It is put in before the full stop, hence
    // the leading comma, and “dela” can be fixed because pasta is feminine.
    keeps: (kind) => {
      const contents = kind === 'folder' ? ', e o conteúdo dela vai junto' : ''
      return `${theKind(kind)} mantém sua identidade, seus links e suas referências em canvas${contents}.`
    },
    owner: 'Desk',
    ownerLabel: 'Mover para o Desk',
    folder: 'Pasta',
    folderLabel: 'Mover para a pasta',
    loadingFolders: 'Carregando pastas…',
    noFolder: 'Não há outra pasta aqui',
    cancel: 'Cancelar',
    move: 'Mover',
    error: 'Mover',
    shortcutLabel: (name) => `Adicionar um atalho para ${name}`,
    shortcutHeading: (name) => `Adicionar um atalho para “${name}”`,
    shortcutGrants:
      'Ele mostra o original aqui, sempre atual, e não concede nada: só quem pode ler o original o vê.',
    shortcutOwnerLabel: 'Adicionar o atalho no Desk',
    shortcutFolderLabel: 'Adicionar o atalho na pasta',
    addShortcut: 'Adicionar atalho',
    headingMany: (count) => `Mover ${count} itens`,
    keepsMany:
      'Eles mantêm sua identidade, seus links e suas referências em canvas, e as pastas levam o conteúdo junto.',
    shortcutHeadingMany: (count) => `Adicionar atalhos para ${count} itens`,
    confirmTitle: (place) => `Mover para ${place}?`,
    // For a move that changes who has access. After the quoted name the text speaks of “este
    // item”, so it needs no gender for the name.
    shareBody: (name, place) =>
      `“${name}” vai receber o acesso de ${place}: quem pode abrir ${place} passa a ver este item, e quem só podia vê-lo onde está agora deixa de ver.`,
    shareBodyMany: (count, place) =>
      `${count} itens vão receber o acesso de ${place}: quem pode abrir ${place} passa a vê-los, e quem só podia vê-los onde estão agora deixa de ver.`,
    // Unlike keeps, which promises that identity and links stay, this describes a copy plus a
    // trashed original, where comments, history and links remain with the original. The two must
    // not be swapped.
    transferBody: (name, place) =>
      `Pessoal e cada espaço de trabalho guardam o próprio conteúdo, por isso “${name}” é copiado para ${place} e o original vai para a lixeira, de onde você pode restaurá-lo. Comentários, histórico e links ou atalhos para o original ficam com ele.`,
    transferBodyMany: (count, place) =>
      `Pessoal e cada espaço de trabalho guardam o próprio conteúdo, por isso ${count} itens são copiados para ${place} e os originais vão para a lixeira, de onde você pode restaurá-los. Comentários, histórico e links ou atalhos para os originais ficam com eles.`,
    transferShared: (place) => `Quem pode abrir ${place} terá acesso.`,
    refused: {
      inside: 'Uma pasta não pode ser movida para dentro de si mesma.',
      fixed:
        'Este atalho aparece só para você, no lugar em que está. Remova-o e adicione outro onde quiser.',
      unsupported:
        'Páginas do canvas ainda não podem ser movidas para Pessoal nem para outro espaço de trabalho.',
    },
  },
}
