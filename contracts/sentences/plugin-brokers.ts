import { sentences } from './list.ts'

/** What a plugin is told about the content, files and programs that it asks for. */
export const pluginBrokers = sentences({
  'Choose a Desk.': 'Escolha um Desk.',
  'Desk content is unavailable.': 'O conteúdo dos Desks está indisponível.',
  'This Desk’s content is unavailable.': 'O conteúdo deste Desk está indisponível.',

  // Tasks
  'Choose a task query.': 'Escolha uma consulta de tarefas.',
  'This Desk’s tasks are unavailable.': 'As tarefas deste Desk estão indisponíveis.',
  'A task is too large to return. Query it with fewer details.':
    'Uma tarefa é grande demais para a resposta. Consulte-a com menos detalhes.',
  'Plugins change tasks with task commands only.':
    'Plugins alteram tarefas só com comandos de tarefas.',
  'Save task defaults with saveDefaults.': 'Salve os padrões de tarefas com saveDefaults.',
  'Tasks move between Desks of one store.': 'Tarefas só vão para Desks do mesmo lugar.',
  'The task change needs attention.': 'A alteração da tarefa precisa de atenção.',
  'These task defaults are unavailable.': 'Estes padrões de tarefas estão indisponíveis.',
  'Choose the revision these defaults were read at.':
    'Indique a revisão em que estes padrões foram lidos.',
  'The task defaults need attention.': 'Os padrões de tarefas precisam de atenção.',
  'Unsupported task request.': 'Pedido de tarefas desconhecido.',

  // Calendar
  'Choose a calendar query.': 'Escolha uma consulta do calendário.',
  'This Desk’s calendar is unavailable.': 'O calendário deste Desk está indisponível.',
  'An event is too large to return. Query it with fewer details.':
    'Um evento é grande demais para a resposta. Consulte-o com menos detalhes.',
  'Plugins change events with calendar commands only.':
    'Plugins alteram eventos só com comandos do calendário.',
  'The calendar change needs attention.': 'A alteração do calendário precisa de atenção.',
  'Name the event.': 'Indique o evento.',
  'An event’s day is YYYY-MM-DD.': 'O dia de um evento tem a forma AAAA-MM-DD.',
  'An event’s title has at most 240 characters.':
    'O título de um evento tem no máximo 240 caracteres.',
  'The event’s note could not be made.': 'Não foi possível criar a nota do evento.',
  'This is no event’s note.': 'Esta não é a nota de um evento.',
  'Unsupported calendar request.': 'Pedido do calendário desconhecido.',

  // Records
  'This Desk’s records are unavailable.': 'Os registros deste Desk estão indisponíveis.',
  'Choose one of this plugin’s record types.': 'Escolha um dos tipos de registro deste plugin.',
  'Choose one to 4 of this plugin’s record types.':
    'Escolha de um a 4 tipos de registro deste plugin.',
  'This record is unavailable.': 'Este registro está indisponível.',
  'These records are too large to return at once.':
    'Estes registros são grandes demais para uma só resposta.',
  'Unsupported record query option.': 'Opção desconhecida em uma consulta de registros.',
  'Search at most 200 characters.': 'Busque no máximo 200 caracteres.',
  'Pass the page’s next value.': 'Passe o valor next da página.',
  "Query 'all' Desks or 1 to 500 named Desks.": 'Consulte todos os Desks ou de 1 a 500 indicados.',
  'Pass the record’s revision.': 'Passe a revisão do registro.',
  'The record change needs attention.': 'A alteração do registro precisa de atenção.',
  'Unsupported record request.': 'Pedido de registros desconhecido.',

  // Relations
  'The relation change needs attention.': 'A alteração da relação precisa de atenção.',
  'This predicate is unavailable.': 'Este tipo de relação está indisponível.',
  'This item is no longer offered. Type @ again to find it.':
    'Este item não é mais oferecido. Digite @ de novo para encontrá-lo.',
  'The page could not be created.': 'Não foi possível criar a página.',
  'Unsupported relation request.': 'Pedido de relações desconhecido.',

  // Comments
  'Only members of the workspace can be mentioned.':
    'Só membros do workspace podem ser mencionados.',
  'The comment needs attention.': 'O comentário precisa de atenção.',
  'This thread is unavailable.': 'Esta conversa está indisponível.',
  'Unsupported comment request.': 'Pedido de comentários desconhecido.',

  // Search
  'Search for 1–200 characters.': 'Busque de 1 a 200 caracteres.',
  'Choose a search result.': 'Escolha um resultado da busca.',
  'Invalid search request.': 'Pedido de busca inválido.',
  'Unknown search request.': 'Pedido de busca desconhecido.',

  // The open folder
  'Open a project first.': 'Abra um projeto primeiro.',
  'Folder changed. Reload the plugin to read this folder.':
    'A pasta mudou. Recarregue o plugin para ler esta pasta.',
  'Use a project-relative path without traversal or Git metadata.':
    'Use um caminho relativo ao projeto, sem sair dele e sem metadados do Git.',
  'Directory entry escaped the project.': 'Um item do diretório fica fora do projeto.',
  'Directory entry exceeds the plugin message budget.':
    'Um item do diretório é grande demais para a resposta a um plugin.',
  'Close a plugin text handle before opening another.':
    'Feche um texto aberto pelo plugin antes de abrir outro.',
  'Plugin text reads support up to 16 Mi characters per file.':
    'Plugins leem arquivos de texto de até 16 Mi de caracteres.',
  'Text handle is closed or belongs to another activation.':
    'O texto foi fechado ou pertence a outra ativação.',
  'Invalid text or directory offset.': 'Posição inválida em um texto ou diretório.',
  'Unsupported daemon folder read operation.': 'Leitura de pasta desconhecida.',
  'Choose a text file.': 'Escolha um arquivo de texto.',

  // Programs
  'Open a folder before running programs in it.':
    'Abra uma pasta antes de executar programas nela.',
  'Undeclared executable or invalid process options.':
    'Programa não declarado ou opções de processo inválidas.',
  'Invalid process ID.': 'ID de processo inválido.',
  'Invalid process request.': 'Pedido de processo inválido.',
  'Plugin execution was revoked.': 'A execução do plugin foi revogada.',

  'Unsupported usage request.': 'Pedido de uso desconhecido.',
})
