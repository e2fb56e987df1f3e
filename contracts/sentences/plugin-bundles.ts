import { sentences } from './list.ts'

/** What the author of a plugin hears about its manifest and its files. */
export const pluginBundles = sentences({
  'Expected a plugin bundle with manifest and files.':
    'Era esperado um pacote de plugin com manifest e files.',
  'Bundle only the declared entry and view files; inline UI assets.':
    'Inclua no pacote só os arquivos declarados do script e das visualizações, com os recursos da interface embutidos neles.',
  'Missing plugin file: {path}': 'Falta um arquivo do plugin: {path}',
  'Plugin bundles support up to 4 MiB.': 'Pacotes de plugin têm até 4 MiB.',
  'Plugin data is too complex.': 'Os dados do plugin são complexos demais.',
  'Plugin data must be JSON.': 'Os dados do plugin precisam ser JSON.',

  // Who the plugin is, and what it may reach
  'Expected a plugin manifest.': 'Era esperado um manifesto de plugin.',
  'Unsupported plugin manifest field.': 'Campo não aceito no manifesto do plugin.',
  'Invalid plugin identity, entry point, or unsupported API/runtime. V1 supports client plugins.':
    'Identidade ou script inicial do plugin inválidos, ou API/runtime não aceitos. A versão 1 aceita plugins do tipo client.',
  'Only theme-only plugins without permissions may omit main.':
    'Só plugins feitos apenas de temas, sem permissões, podem omitir main.',
  'Unsupported or duplicate plugin permission.': 'Permissão de plugin não aceita ou repetida.',
  'relations:write extends relations:read; declare it too.':
    'relations:write amplia relations:read; declare também essa permissão.',
  'comments:write extends comments:read; declare it too.':
    'comments:write amplia comments:read; declare também essa permissão.',
  'agents:web extends agents; declare it too.':
    'agents:web amplia agents; declare também essa permissão.',
  'connection:{service}:write and :api extend connection:{same}:read; declare it too.':
    'connection:{service}:write e :api ampliam connection:{service}:read; declare também essa permissão.',
  'Process access requires up to eight unique PATH executable names.':
    'O acesso a processos exige até oito nomes diferentes de executáveis do PATH.',
  'Executable declarations require process access.':
    'Declarar executáveis exige o acesso a processos.',
  'network lists up to four unique https: or wss: origins, such as https://api.example.com, or the schemes https: and wss:.':
    'network lista até quatro origens https: ou wss: diferentes, como https://api.example.com, ou os esquemas https: e wss:.',

  // Its texts
  'l10n maps up to sixteen language tags to translations.':
    'l10n associa até dezesseis códigos de idioma a traduções.',
  'l10n languages are BCP 47 tags such as pt-BR, not {tag}.':
    'Os idiomas de l10n são códigos BCP 47 como pt-BR, não {tag}.',
  'l10n.{tag} maps up to 256 manifest texts to translations.':
    'l10n.{tag} associa até 256 textos do manifesto a traduções.',
  'l10n.{tag} translates text the manifest does not show: {text}.':
    'l10n.{tag} traduz um texto que o manifesto não mostra: {text}.',
  'l10n.{tag} translation of {text} must be text of up to {limit} characters.':
    'Em l10n.{tag}, a tradução de {text} precisa ser um texto de até {limit} caracteres.',

  // Commands, views and where these show
  'Declare commands and views in contributes.': 'Declare commands e views em contributes.',
  'A plugin supports up to 32 commands and 32 views.':
    'Um plugin tem até 32 comandos e 32 visualizações.',
  'Invalid or duplicate contribution.': 'Contribuição inválida ou repetida.',
  'Command keybindings are Mod+<letter or digit>, with optional Shift and Alt, e.g. Mod+K.':
    'Atalhos de comandos são Mod+<letra ou algarismo>, com Shift e Alt opcionais, por exemplo Mod+K.',
  'Command keywords are text of up to 100 characters.':
    'As palavras-chave de um comando são um texto de até 100 caracteres.',
  'Views require a relative HTML file.':
    'Visualizações precisam de um arquivo HTML com caminho relativo.',
  'Invalid view icon.': 'Ícone de visualização inválido.',
  'Invalid icon path.': 'Traçado de ícone inválido.',
  'Unsupported plugin view theme.': 'Tema de visualização de plugin não aceito.',
  'Dialog views declare presentation: "dialog" and theme: "zarvo".':
    'Visualizações em diálogo declaram presentation: "dialog" e theme: "zarvo".',
  'Dialog views cannot be activity sidebars, Settings pages, cards or file viewers.':
    'Visualizações em diálogo não podem ser barras laterais de atividades, páginas das Configurações, cartões nem visualizadores de arquivos.',
  'A plugin supports up to eight activities.': 'Um plugin tem até oito atividades.',
  'Invalid or duplicate activity.': 'Atividade inválida ou repetida.',
  'An activity is placed in the sidebar, the main bar or the contextual sidebar.':
    'Uma atividade fica na barra lateral, na barra principal ou na barra lateral contextual.',
  'A contextual activity names up to eight of its plugin’s docked views as its tabs.':
    'Uma atividade contextual indica como abas até oito visualizações do plugin que abrem em abas.',
  'A contextual activity follows relations or comments, with read access to them.':
    'Uma atividade contextual acompanha relações ou comentários, com permissão para lê-los.',
  'A sidebar or main bar activity opens one of its plugin’s docked views as its tab.':
    'Uma atividade da barra lateral ou da barra principal abre como aba uma visualização do plugin feita para abas.',
  'Activities require an outline SVG path icon.':
    'Atividades precisam de um ícone com traçado SVG de contorno.',
  'Activities require a unique declared sidebar view.':
    'Atividades precisam de uma visualização declarada que seja só delas.',
  'A plugin supports up to four settings pages.':
    'Um plugin tem até quatro páginas de configurações.',
  'Invalid or duplicate settings page.': 'Página de configurações inválida ou repetida.',
  'Invalid settings page description.': 'Descrição inválida de página de configurações.',
  'Invalid settings page icon.': 'Ícone inválido de página de configurações.',
  'Settings pages require a unique declared view that is not an activity sidebar.':
    'Páginas de configurações precisam de uma visualização declarada que seja só delas e não seja de uma atividade.',
  'A plugin supports up to two view types.': 'Um plugin tem até dois tipos de visualização.',
  'Invalid or duplicate view type.': 'Tipo de visualização inválido ou repetido.',
  'View types require an outline SVG path icon.':
    'Tipos de visualização precisam de um ícone com traçado SVG de contorno.',
  'A view type’s own view is a declared docked view.':
    'A visualização própria de um tipo é uma visualização declarada que abre em aba.',
  'A view type’s create action opens a declared docked or dialog view.':
    'A ação de criar de um tipo de visualização abre uma visualização declarada, em aba ou em diálogo.',
  'A view type supports up to four actions.': 'Um tipo de visualização tem até quatro ações.',
  'View type actions require unique IDs, titles and a declared docked or dialog view.':
    'As ações de um tipo de visualização precisam de IDs diferentes, títulos e uma visualização declarada, em aba ou em diálogo.',
  'A view type lists tasks or records, each opening a declared docked view.':
    'Um tipo de visualização lista tarefas ou registros, e cada um abre uma visualização declarada em aba.',
  'View types that list tasks require the tasks permission.':
    'Tipos de visualização que listam tarefas exigem a permissão tasks.',
  'A view type lists records of one of the plugin’s declared resource types.':
    'Um tipo de visualização lista registros de um dos tipos declarados pelo plugin.',

  // Notes, menus and Home
  'A note dock': 'Um dock de nota',
  'A note section': 'Uma seção de nota',
  '{place} hosts a declared themed view that is not a dialog.':
    '{place} mostra uma visualização declarada com o tema do Zarvo que não seja um diálogo.',
  '{place} shows on every note or on records with the plugin’s Ruzavures.':
    '{place} aparece em todas as notas ou nos registros com as Ruzavures do plugin.',
  '{place} draws up to four fields, named by field ID.':
    '{place} desenha até quatro campos, indicados pelo ID.',
  'A plugin supports up to two note docks.': 'Um plugin tem até dois docks de nota.',
  'Invalid or duplicate note dock.': 'Dock de nota inválido ou repetido.',
  'A note dock starts the row or fills it.': 'Um dock de nota inicia a linha ou a preenche.',
  'A plugin supports up to two note sections.': 'Um plugin tem até duas seções de nota.',
  'Invalid or duplicate note section.': 'Seção de nota inválida ou repetida.',
  'A plugin adds up to four menu actions.': 'Um plugin acrescenta até quatro ações de menu.',
  'Invalid or duplicate menu action.': 'Ação de menu inválida ou repetida.',
  'Menu actions go in a known menu: event.': 'Ações de menu ficam em um menu conhecido: event.',
  "A menu action runs one of the plugin's declared commands.":
    'Uma ação de menu executa um dos comandos declarados pelo plugin.',
  'A menu action needs a title of up to 40 characters, and its icon a Zarvo icon name.':
    'Uma ação de menu precisa de um título de até 40 caracteres, e seu ícone, do nome de um ícone do Zarvo.',
  'A plugin supports up to two Home sections.': 'Um plugin tem até duas seções no Início.',
  'Invalid or duplicate Home section.': 'Seção do Início inválida ou repetida.',
  'Home sections require an outline SVG path icon.':
    'Seções do Início precisam de um ícone com traçado SVG de contorno.',
  'Home section items list tasks, events or agents.':
    'Os itens de uma seção do Início listam tarefas, eventos ou agentes.',
  'Home section items that list {source} require the {permission} permission.':
    'Itens de uma seção do Início que listam {source} exigem a permissão {permission}.',
  'Home section rows open a declared docked view.':
    'As linhas de uma seção do Início abrem uma visualização declarada em aba.',
  'A Home section create action runs a declared command.':
    'A ação de criar de uma seção do Início executa um comando declarado.',

  // Themes, cards and viewers
  'A plugin supports up to sixteen themes.': 'Um plugin tem até dezesseis temas.',
  'Invalid or duplicate theme.': 'Tema inválido ou repetido.',
  'Themes require a light or dark color scheme.':
    'Temas precisam do esquema de cores light ou dark.',
  'File-backed cards require daemon:folder:read.':
    'Cartões feitos de arquivos exigem daemon:folder:read.',
  'A plugin supports up to sixteen card renderers.':
    'Um plugin desenha até dezesseis tipos de cartão.',
  'Cards require unique IDs, titles and a declared view.':
    'Cartões precisam de IDs diferentes, títulos e uma visualização declarada.',
  'filePreview must be a boolean.': 'filePreview precisa ser true ou false.',
  'Invalid card file match.': 'Critério inválido para os arquivos de um cartão.',
  'A plugin supports up to eight file viewers.':
    'Um plugin tem até oito visualizadores de arquivos.',
  'File viewers require unique IDs, titles and a declared view.':
    'Visualizadores de arquivos precisam de IDs diferentes, títulos e uma visualização declarada.',
  'Invalid file viewer extensions.': 'Extensões inválidas de visualizador de arquivos.',
  'A plugin supports one web link viewer.': 'Um plugin tem um só visualizador de links da web.',
  'A web link viewer has an ID, a title and a declared view that is not a dialog.':
    'Um visualizador de links da web tem um ID, um título e uma visualização declarada que não seja um diálogo.',

  // Records, relations and agents
  'A plugin declares up to sixteen predicates.': 'Um plugin declara até dezesseis predicados.',
  'Predicates need unique lowercase codes (letters, digits and _).':
    'Predicados precisam de códigos diferentes em minúsculas (letras, algarismos e _).',
  'Predicates need a label and an inverse label of up to 80 characters.':
    'Predicados precisam de um rótulo e de um rótulo inverso de até 80 caracteres.',
  'A plugin declares up to eight resource types.': 'Um plugin declara até oito tipos de registro.',
  'Resource types need unique lowercase IDs and titles.':
    'Tipos de registro precisam de IDs diferentes em minúsculas e de títulos.',
  'A resource type opens in a declared docked view.':
    'Um tipo de registro abre em uma visualização declarada em aba.',
  'Resource types require an outline SVG path icon.':
    'Tipos de registro precisam de um ícone com traçado SVG de contorno.',
  'mention must be true, false or { "search": true }.':
    'mention precisa ser true, false ou { "search": true }.',
  'Built-in resource types declare only their type, title, icon, mention and view.':
    'Tipos de registro integrados declaram só type, title, icon, mention e view.',
  "Only a plugin's own record types search for mentions.":
    'Só os tipos de registro do próprio plugin buscam menções.',
  'titleField names a required plain text property.':
    'titleField indica uma propriedade obrigatória de texto simples.',
  'searchFields name up to sixteen text properties.':
    'searchFields indica até dezesseis propriedades de texto.',
  'Invalid agent access.': 'Acesso de agentes inválido.',
  'Agent write access requires read access.':
    'O acesso de escrita dos agentes exige o acesso de leitura.',
  'Markdown templates insert declared fields as {placeholder}, up to 8,000 characters.':
    'Modelos em Markdown inserem campos declarados como {placeholder}, com até 8.000 caracteres.',
  'docs:read is granted to agent tool handlers; declare agentTools to use it.':
    'docs:read vale para o código das ferramentas de agentes; declare agentTools para usar essa permissão.',
  'A plugin declares up to sixteen agent tools.':
    'Um plugin declara até dezesseis ferramentas de agentes.',
  'Agent tools need unique lowercase names.':
    'Ferramentas de agentes precisam de nomes diferentes em minúsculas.',
  'Agent tool descriptions are plain text up to 1,024 characters.':
    'As descrições das ferramentas de agentes são texto simples de até 1.024 caracteres.',
  'Agent tools declare read, write or execute access.':
    'Ferramentas de agentes declaram o acesso read, write ou execute.',
  'Agent tool handlers are bundled .js files or built-in handlers.':
    'O código das ferramentas de agentes são arquivos .js do pacote ou funções integradas.',
  'Only built-in handlers declare execute access.':
    'Só funções integradas declaram o acesso execute.',
  'Plugin {id} cannot contribute agent tools: its tool prefix {prefix} is reserved.':
    'O plugin {id} não pode oferecer ferramentas de agentes: o prefixo {prefix} é reservado.',
  'Agent tool names are at most 64 characters, including the plugin prefix.':
    'Os nomes das ferramentas de agentes têm até 64 caracteres, com o prefixo do plugin.',
  'A custom agent tool collides with a generated record tool.':
    'Uma ferramenta de agentes tem o mesmo nome de uma gerada para registros.',
})
