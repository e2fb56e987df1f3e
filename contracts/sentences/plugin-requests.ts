import { sentences } from './list.ts'

/** What a running plugin is told when the window cannot do what it asks. */
export const pluginRequests = sentences({
  // Its runtime
  'Plugin activation timed out.': 'A ativação do plugin demorou demais.',
  'Plugin exceeded its message budget.': 'O plugin enviou mensagens demais.',
  'Too many running plugin commands.': 'Há comandos do plugin demais em execução.',
  'Too many pending plugin requests.': 'Há pedidos do plugin demais em espera.',
  'Plugin command timed out; runtime stopped.':
    'O comando do plugin demorou demais; a execução foi encerrada.',
  'Plugin API request timed out.': 'O pedido à API de plugins demorou demais.',
  'Plugin stopped.': 'O plugin parou.',
  'Plugin failed.': 'O plugin falhou.',
  'Plugin worker failed.': 'O worker do plugin falhou.',
  'Plugin request failed.': 'O pedido do plugin falhou.',
  'Plugin command is unavailable.': 'O comando do plugin está indisponível.',
  'The response is too large.': 'A resposta é grande demais.',

  // Its script
  'Export default { activate(context) } from the plugin entry.':
    'Exporte { activate(context) } como default no script inicial do plugin.',
  'Command was not registered: {command}': 'O comando não foi registrado: {command}',
  'Invalid or duplicate plugin command registration.':
    'Registro de comando do plugin inválido ou repetido.',
  'Declare mention: { search: true } on this record type to search for mentions.':
    'Declare mention: { search: true } neste tipo de registro para buscar menções.',
  'Undeclared plugin view.': 'Visualização do plugin não declarada.',
  'Expected a disposable.': 'Era esperado um objeto com dispose.',
  'Expected a text listener.': 'Era esperada uma função que recebe o texto.',
  'Expected a view listener.': 'Era esperada uma função para as mensagens da visualização.',
  'Expected a view close listener.': 'Era esperada uma função para o fechamento da visualização.',
  'Expected an agent listener.': 'Era esperada uma função para os eventos de agentes.',
  'Expected a task listener.': 'Era esperada uma função para os eventos de tarefas.',
  'Expected a calendar listener.': 'Era esperada uma função para os eventos do calendário.',
  'Expected a calendar sync listener.':
    'Era esperada uma função para os eventos da sincronização de calendários.',
  'Expected a record listener.': 'Era esperada uma função para os eventos de registros.',
  'Expected a Bases listener.': 'Era esperada uma função para os eventos de bases.',
  'Expected a relation listener.': 'Era esperada uma função para os eventos de relações.',
  'Expected a comment listener.': 'Era esperada uma função para os eventos de comentários.',
  'Expected an inbox listener.': 'Era esperada uma função para os eventos de notificações.',
  'Meetings listener must be a function.':
    'Os eventos de reuniões precisam de uma função que os receba.',
  'Expected a usage listener.': 'Era esperada uma função para os eventos de uso.',
  'Expected a usage context listener.': 'Era esperada uma função para o contexto de uso.',
  'Expected a locale listener.': 'Era esperada uma função para as mudanças de idioma.',

  // What it may ask for
  'Plugin does not declare {permission}.': 'O plugin não declara {permission}.',
  'Plugin declares no record types.': 'O plugin não declara tipos de registro.',
  'Only plugins bundled with Zarvo can sync calendars.':
    'Só plugins incluídos no Zarvo podem sincronizar calendários.',
  'Only plugins bundled with Zarvo can search all content.':
    'Só plugins incluídos no Zarvo podem buscar em todo o conteúdo.',
  'Only plugins bundled with Zarvo reach every base.':
    'Só plugins incluídos no Zarvo acessam todas as bases.',
  'Only plugins bundled with Zarvo can record meetings.':
    'Só plugins incluídos no Zarvo podem gravar reuniões.',
  'Only plugins bundled with Zarvo read notifications.':
    'Só plugins incluídos no Zarvo leem as notificações.',
  'Only plugins bundled with Zarvo can import Desks.':
    'Só plugins incluídos no Zarvo podem importar Desks.',
  'Only plugins bundled with Zarvo can use usage events.':
    'Só plugins incluídos no Zarvo podem usar eventos de uso.',
  'Only plugins bundled with Zarvo can run other commands.':
    'Só plugins incluídos no Zarvo podem executar outros comandos.',
  'Only plugins bundled with Zarvo may search the web.':
    'Só plugins incluídos no Zarvo podem pesquisar na web.',
  'Only plugins bundled with Zarvo may read pictures and files.':
    'Só plugins incluídos no Zarvo podem ler imagens e arquivos.',
  'This client has no content service.': 'Este cliente não tem um serviço de conteúdo.',
  'This client has no agent host.': 'Este cliente não tem onde executar agentes.',
  'This client has no notifications.': 'Este cliente não tem notificações.',
  'This client has no connections.': 'Este cliente não tem conexões.',
  'This client has no execution host.': 'Este cliente não tem onde executar programas.',
  'This client cannot sync calendars.': 'Este cliente não sincroniza calendários.',
  'This client cannot record meetings.': 'Este cliente não grava reuniões.',
  'This client cannot import Desks.': 'Este cliente não importa Desks.',
  'This client records no usage.': 'Este cliente não registra o uso.',
  'Open a folder before reading its files.': 'Abra uma pasta antes de ler os arquivos dela.',

  // Desks, links and values
  'Choose list options.': 'Escolha as opções da lista.',
  'Search for at most 200 characters.': 'Busque por no máximo 200 caracteres.',
  'This Desk page belongs to another list.': 'Esta página de Desks é de outra lista.',
  'Pages hold 1 to 100 Desks.': 'As páginas têm de 1 a 100 Desks.',
  'Name at most 100 Desks.': 'Indique no máximo 100 Desks.',
  'This Desk is unavailable.': 'Este Desk está indisponível.',
  'Save an http or https address, with an optional title.':
    'Salve um endereço http ou https, com um título opcional.',
  'Preview an http or https address.': 'Peça a prévia de um endereço http ou https.',
  'Previews are unavailable here.': 'As prévias não estão disponíveis aqui.',
  'Invalid plugin storage key.': 'Chave de armazenamento de plugin inválida.',
  'Invalid agent preference.': 'Preferência de agentes inválida.',
  'Up to {limit} favorite models.': 'Até {limit} modelos favoritos.',

  // Commands and mentions
  'Unknown plugin command.': 'Comando de plugin desconhecido.',
  'Command failed.': 'O comando falhou.',
  'Unknown command request.': 'Pedido de comando desconhecido.',
  'Choose a command.': 'Escolha um comando.',
  'Unknown menu.': 'Menu desconhecido.',
  'A mention search answers a list of results.':
    'Uma busca de menções responde com uma lista de resultados.',

  // Views
  'Too many browser requests.': 'Há pedidos ao navegador demais em espera.',
  'Browser request timed out.': 'O pedido ao navegador demorou demais.',
  'Too many agent browser requests.': 'Há pedidos aos navegadores de agentes demais em espera.',
  'Agent browser request timed out.': 'O pedido ao navegador do agente demorou demais.',
  'Too many file requests.': 'Há pedidos de arquivos demais em espera.',
  'File read failed.': 'A leitura do arquivo falhou.',
  'Too many file icon requests.': 'Há pedidos de ícones de arquivos demais em espera.',
  'File icons are unavailable.': 'Os ícones de arquivos estão indisponíveis.',
  'Invalid file names.': 'Nomes de arquivos inválidos.',
  'Too many icon requests.': 'Há pedidos de ícones demais em espera.',
  'Icons are unavailable.': 'Os ícones estão indisponíveis.',
  'Invalid icon names.': 'Nomes de ícones inválidos.',
  'Too many web link requests.': 'Há pedidos de links da web demais em espera.',
  'Missing plugin manager.': 'Falta o gerenciador de plugins.',
  'Unknown plugin view.': 'Visualização de plugin desconhecida.',
  'This plugin shows too much at once.': 'Este plugin mostra coisas demais de uma vez.',
  'Close a view of this plugin before opening another.':
    'Feche uma visualização deste plugin antes de abrir outra.',
  'The person is in Settings.': 'A pessoa está nas configurações.',
  'Plugin dialogs are unavailable.': 'Os diálogos de plugins estão indisponíveis.',
  'Only docked plugin views open keyed instances.':
    'Só visualizações de plugin em abas abrem instâncias com chave.',
  'Only docked plugin views close their tabs.':
    'Só visualizações de plugin em abas fecham suas abas.',
  'Only keyed plugin view instances can be retitled.':
    'Só instâncias com chave de visualizações de plugin podem mudar de título.',
  'Unknown activity.': 'Atividade desconhecida.',
  'A badge is a whole number of zero or more.':
    'Um indicador é um número inteiro a partir de zero.',
  'Unknown note dock.': 'Dock de nota desconhecido.',
  'Unknown note section.': 'Seção de nota desconhecida.',
  'Name up to sixteen Ruzavures.': 'Indique até dezesseis Ruzavures.',
  'Invalid plugin view instance.': 'Instância inválida de visualização de plugin.',
  'Invalid plugin file viewer context.': 'Contexto inválido de visualizador de arquivos.',
  'Invalid web link viewer context.': 'Contexto inválido de visualizador de links da web.',
  'Invalid note dock context.': 'Contexto inválido de dock de nota.',
  'Invalid note section context.': 'Contexto inválido de seção de nota.',
  'Invalid plugin preview context.': 'Contexto inválido de prévia de plugin.',
  'A view heading supports up to six actions.':
    'O cabeçalho de uma visualização tem até seis ações.',
  'Invalid or duplicate heading action.': 'Ação de cabeçalho inválida ou repetida.',
  'Invalid heading action state.': 'Estado inválido de uma ação de cabeçalho.',
  'Invalid note dock state.': 'Estado inválido de dock de nota.',
  'Invalid note dock size.': 'Tamanho inválido de dock de nota.',
  'A note dock floats up to two actions.': 'Um dock de nota tem até duas ações flutuantes.',
  'Invalid or duplicate note dock action.': 'Ação de dock de nota inválida ou repetida.',
  'Invalid note dock action icon.': 'Ícone inválido em uma ação de dock de nota.',
  'Invalid note dock action image.': 'Imagem inválida em uma ação de dock de nota.',
  'Invalid note dock action state.': 'Estado inválido de uma ação de dock de nota.',
  'Invalid note dock card.': 'Cartão inválido de dock de nota.',
  'Invalid note dock card icon.': 'Ícone inválido no cartão de um dock de nota.',
  'A note dock card has up to two actions.': 'O cartão de um dock de nota tem até duas ações.',
  'Invalid or duplicate note dock card action.':
    'Ação inválida ou repetida no cartão de um dock de nota.',
  'Invalid note dock card action icon.': 'Ícone inválido em uma ação do cartão de um dock de nota.',
  'Invalid note section state.': 'Estado inválido de seção de nota.',
  'Invalid note section height.': 'Altura inválida de seção de nota.',
  'Plugin does not declare browser access.': 'O plugin não declara acesso ao navegador.',
  'Plugin does not declare agent browser access.':
    'O plugin não declara acesso aos navegadores dos agentes.',
  'Agent browser request failed.': 'O pedido ao navegador do agente falhou.',
  'No file is available to this view.': 'Nenhum arquivo está disponível para esta visualização.',
  'No web link is available to this view.':
    'Nenhum link da web está disponível para esta visualização.',
  'Invalid web link request.': 'Pedido de link da web inválido.',
  'This web link cannot be changed here.': 'Este link da web não pode ser alterado aqui.',
  'Web link request failed.': 'O pedido de link da web falhou.',
})
