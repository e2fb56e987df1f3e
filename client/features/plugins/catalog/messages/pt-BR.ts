/*
 * Holds the catalogue's texts in Portuguese, in the shape of the English ones. The import is of a
 * type only, so the English texts aren't loaded through this module. The functions choose wording
 * and insert the values they are given, but translate none of them.
 */
import type { english } from './en-US.ts'

/**
 * The type makes a missing key an error and gives the parameters their types. It doesn't compare
 * meaning: a function that drops a parameter still compiles, and so does a sentence left in
 * English. A changed access sentence therefore has to be carried over by hand.
 */
export const portuguese: typeof english = {
  actionFailed: 'A ação do plugin falhou.',
  tooLarge: 'O pacote do plugin passa de 8 MiB.',
  community: {
    title: 'Plugins da comunidade',
    browse: 'Explorar plugins',
    browseAbout: 'Encontre plugins que acrescentam ferramentas e temas ao Zarvo.',
    browseButton: 'Explorar',
    file: 'Instalar de um arquivo',
    fileAbout:
      'Instale um pacote .zarvo-plugin.json. Instalações e atualizações ficam desativadas até você ativá-las.',
    fileButton: 'Escolher arquivo',
    installed: 'Plugins instalados',
    search: 'Buscar plugins instalados',
    none: 'Nenhum plugin da comunidade instalado. Explore os plugins ou instale um de um arquivo.',
    noMatch: 'Nenhum plugin instalado corresponde.',
  },
  core: {
    title: 'Plugins principais',
    search: 'Buscar plugins principais',
    noMatch: 'Nenhum plugin principal corresponde.',
  },
  row: {
    // The same in both languages, but the type still asks for it.
    version: (version) => `v${version}`,
    stopped: 'Parou depois de um erro. Os detalhes mostram o que aconteceu.',
    // The problem is inserted as it comes and must end its own sentence, since 'Desinstalar'
    // starts a new one right after it.
    unloadable: (problem) =>
      `Não pode ser carregado nesta versão do Zarvo: ${problem} Desinstalar mantém os dados.`,
    // Plain 'de' without an article fits any plugin name, whatever its gender. The same goes for
    // the options and details labels.
    settings: (plugin) => `Configurações de ${plugin}`,
    more: (plugin) => `Mais opções de ${plugin}`,
    open: (view) => `Abrir ${view}`,
    // The theme's name stands without an article too, as in 'Usar Midnight'.
    use: (theme) => `Usar ${theme}`,
    reload: 'Recarregar',
    details: 'Detalhes',
    uninstall: 'Desinstalar',
  },
  details: {
    label: (plugin) => `Detalhes de ${plugin}`,
    core: 'Plugin principal · vem com o Zarvo',
    version: (version) => `Versão ${version}`,
    access: 'Acesso',
    // 1 gives 'Diagnóstico (1 mensagem)'; any other count, 0 included, takes 'mensagens'.
    diagnostics: (count) =>
      count === 1 ? 'Diagnóstico (1 mensagem)' : `Diagnóstico (${count} mensagens)`,
    close: 'Fechar',
  },
  enable: {
    // As in English, the about text that follows begins with a space and a verb, so that it
    // continues from a name.
    title: (plugin) => `Ativar ${plugin}`,
    about: ' recebe este acesso enquanto estiver ativo.',
    confirm: 'Ativar',
  },
  uninstall: {
    title: 'Desinstalar plugin',
    about:
      ' é removido do Zarvo neste dispositivo. Os dados ficam, então instalar de novo continua de onde parou.',
    confirm: 'Desinstalar',
  },
  browse: {
    title: 'Plugins da comunidade',
    close: 'Fechar',
    edge: 'Lista de plugins',
    search: 'Buscar plugins',
    // The reason comes last, after the colon, so it needn't agree with the rest of the sentence.
    failed: (reason) => `Os plugins não foram carregados: ${reason}`,
    loading: 'Carregando os plugins…',
    // The singular writes its own 1 and ignores count; otherwise the text is placed as it comes,
    // already formatted.
    count: (count, isOne) => (isOne ? '1 plugin' : `${count} plugins`),
    noMatch: 'Nenhum plugin corresponde.',
    installed: 'Instalado',
    install: 'Instalar',
    update: (version) => `Atualizar para ${version}`,
    enable: 'Ativar',
    enabled: 'Ativado',
    staysOff: 'Plugins instalados ficam desativados até você ativá-los.',
  },
  access: {
    // 'nenhum' stands in for an empty list. Permission names are identifiers and stay as they are:
    // 'Acesso à API: storage, process · rede da área isolada desativada'.
    api: (permissions, runtime) => `Acesso à API: ${permissions || 'nenhum'} · ${runtime}`,
    themesOnly: 'temas declarativos · nenhum código executável',
    bundled: 'incluído no Zarvo · rede conforme abaixo',
    offline: 'rede da área isolada desativada',
    // The scheme follows the noun here: https gives 'qualquer servidor https'.
    anyServer: (scheme) => `qualquer servidor ${scheme}`,
    network: (sources) =>
      `Rede: o worker se conecta a ${sources}. As visualizações continuam sem rede. Só plugins incluídos no Zarvo podem se conectar.`,
    // Program names go in untranslated, and the wording around them doesn't depend on how many
    // there are.
    executables: (programs) =>
      `Execução neste computador: ${programs}. Ativar dá a essas ferramentas o acesso do seu usuário do sistema, com as credenciais e a rede delas.`,
    // The closing 'o mantém' refers to the content, not to the listed types, so it agrees whatever
    // their titles are.
    content: (types) =>
      `Conteúdo dos Desks: ${types}. Fica salvo em cada Desk com seu público, revisões e lixeira; desativar ou desinstalar o mantém.`,
    // The titles stand apart after a colon, so the sentences that follow don't have to agree with
    // them in gender or number.
    mentionSearch: (types) =>
      `Busca enquanto você menciona: ${types}. O que você digita depois de @ nas notas, conversas e descrições de um Desk vai para o plugin, que lista o que encontra; escolher um item o vincula a esse Desk.`,
    // Ends without a full stop for the same reason as in English. The semicolon that opens
    // toolsWrite and the leading spaces of toolsCustom, toolsExecute and toolsDocs have to survive
    // any rewording, because the pieces are joined as they are.
    tools: (tools) => `Ferramentas de agentes: ${tools}. Seus agentes podem chamá-las`,
    toolsWrite: '; a escrita alcança só o conteúdo deste plugin que você pode editar',
    toolsCustom:
      ' As ferramentas próprias rodam em uma área isolada, sem rede, arquivos nem temporizadores.',
    toolsExecute:
      ' Algumas rodam no servidor do agente: iniciam um navegador sem janela para o agente e abrem nele os apps em desenvolvimento e os arquivos HTML do Desk.',
    toolsDocs: ' docs:read permite que leiam as Notas e Arquivos do Desk.',
    // 'lê e altera' needs the write level, otherwise it is 'lê'. The api clause fits between
    // 'oferecem' and the full stop, and may be empty.
    connection: (service, writes, api) =>
      `Usa sua conexão com ${service}, como você: ${writes ? 'lê e altera' : 'lê'} o que as ferramentas dela oferecem${api}. O Zarvo faz cada chamada e guarda o login.`,
    // GitHub without write gives ', e chama a API de GitHub com tudo o que o seu login permite (só
    // leitura)'. The comma at the start joins it to the connection sentence.
    connectionApi: (service, writes) =>
      `, e chama a API de ${service} com tudo o que o seu login permite${writes ? '' : ' (só leitura)'}`,
    // The extensions come first and the place after them, as in '.csv, .tsv em Notas e Arquivos'.
    fileViewers: (extensions) =>
      `Visualizadores de arquivos: ${extensions} em Notas e Arquivos. Um visualizador lê só o arquivo que você abre, sem alterá-lo.`,
    calendarSync:
      'Sincronização de calendários: conecta suas contas de calendário (Google Calendar) no login do próprio Zarvo e mantém os calendários escolhidos em dia com seus Desks neste dispositivo. O plugin nunca vê o seu login.',
    search:
      'Busca: encontra notas, tarefas, eventos e registros em todos os Desks. O Zarvo faz a busca e mostra ao plugin títulos e trechos curtos do que corresponde, nunca documentos inteiros.',
    bases:
      'Bases: lista, lê e altera suas bases, as Ruzavures e os registros delas, onde você puder abri-los ou editá-los.',
    agentsWeb:
      'Pesquisa na web: quando o seu próprio agente escreve para este plugin, ele pode pesquisar na web e ler páginas, sem usar outras ferramentas. As buscas passam pelo seu agente e pelo provedor dele.',
    commands:
      'Comandos: lista e executa as ações do próprio Zarvo e os comandos e atividades de todos os plugins ativos, como se você os escolhesse.',
    // The shortcuts are put together before they get here, so 'Ctrl/⌘' is the same in both
    // languages.
    keybindings: (commands) => `Atalhos: ${commands}, em qualquer lugar da janela.`,
    // With writes false the sentence closes right after 'aberto'; with true the clause adds what
    // the plugin may change before the same full stop.
    relations: (writes) =>
      `Links e relações: lê os links e as relações do conteúdo que você pode ler, e qual item está aberto${writes ? '; acrescenta e remove relações e seus tipos de relação como você' : ''}. Relações nunca mudam quem pode ver o conteúdo.`,
    // The inserted clause lists the actions that the write permission adds. The closing promise
    // about who can see content stands outside it, so it shows at both levels.
    comments: (writes) =>
      `Comentários: lê os comentários das notas, canvas, arquivos e links compartilhados que você pode ler, qual deles está aberto, e os membros do seu espaço com a indicação de quem pode lê-lo${writes ? '; escreve, resolve, edita, exclui e reage a comentários como você, e pode pedir ao Zarvo que ofereça compartilhar com alguém que você menciona' : ''}. Comentários nunca mudam quem pode ver o conteúdo: só você pode, no diálogo do próprio Zarvo.`,
    // Labels come from the manifest as pairs of a name and its inverse, and the sentence only
    // lists them.
    predicates: (types) =>
      `Tipos de relação: ${types}. Desativar o plugin mantém as relações que os usam.`,
    works:
      'Desks: lista os nomes dos seus Desks ativos e pode mostrar um deles na janela. Por si só, não lê o conteúdo de nenhum Desk.',
    // With both true the halves are joined by ', e '; with shows alone the text ends after 'abas
    // próprias' and the full stop. Each half starts in lower case because it follows the colon.
    webLinks: (shows, saves) =>
      [
        'Links da web: ',
        shows ? 'mostra os links da web dos seus Desks em abas próprias' : '',
        shows && saves ? ', e ' : '',
        saves
          ? 'oferece Salvar no Desk, que pergunta no diálogo do próprio Zarvo onde guardar uma página'
          : '',
        '.',
      ].join(''),
    webLinkPreviews:
      'Prévias de links: mostra o título e a imagem dos endereços que exibe, lidos pela nuvem do Zarvo sem login no site.',
    personName: 'Seu nome: lê o nome da sua conta do Zarvo, para cumprimentar você.',
    dictation: 'Ditado: usa seu microfone para transformar em texto o que você diz enquanto dita.',
    agentBrowsers:
      'Acesso aos navegadores de agentes: lista os navegadores sem janela dos agentes que o Zarvo iniciou, mostra as páginas deles e permite assumir ou parar um deles.',
    browser:
      'Acesso a um navegador: abre páginas HTTP(S) e lê o endereço e o título delas em superfícies isoladas. As sessões dos sites ficam no perfil de navegador deste plugin.',
    // The theme comes after the noun here and before it in English. Each language places the named
    // values itself, so the caller passes them in one order.
    agentThemes: (theme, agents) => `Temas de agentes de ${theme}: ${agents} · no próximo início`,
  },
}
