import { sentences } from './list.ts'

/** About content in general: what is in a Desk, who sees it, and how it is saved. */
export const content = sentences({
  // Saving
  'This content isn’t on this device any more.': 'Este conteúdo não está mais neste dispositivo.',
  'This data was saved by a newer version of Zarvo. Update Zarvo to open it.':
    'Estes dados foram salvos por uma versão mais nova do Zarvo. Atualize o Zarvo para abri-los.',
  'Other changes are still being saved.': 'Outras alterações ainda estão sendo salvas.',
  'This device couldn’t save it just now.': 'Este dispositivo não conseguiu salvar agora.',
  'This change was discarded.': 'Esta alteração foi descartada.',
  'This change was already saved with other content.':
    'Esta alteração já foi salva com outro conteúdo.',
  'This was changed elsewhere in the meantime. Look at it and try again.':
    'Isto foi alterado em outro lugar enquanto isso. Confira e tente de novo.',
  'This item was already made.': 'Este item já foi criado.',
  'The place for this was deleted.': 'O lugar para onde isto iria foi excluído.',
  'Something was put into this folder meanwhile.': 'Algo foi colocado nesta pasta enquanto isso.',
  'This item isn’t here any more.': 'Este item não está mais aqui.',
  'This item was deleted.': 'Este item foi excluído.',
  'This can’t be done with an item of this kind.':
    'Não é possível fazer isso com um item deste tipo.',
  'This list can’t go on from there. Open it again.':
    'Não dá para continuar esta lista daí. Abra-a de novo.',
  'This can’t be searched for.': 'Não é possível pesquisar isto.',

  // Access
  'Only people with full access can change who sees this.':
    'Só quem tem acesso total pode mudar quem vê isto.',
  'You don’t have permission to change this.': 'Você não tem permissão para alterar isto.',
  'You don’t have access to this item.': 'Você não tem acesso a este item.',
  'This can’t have access of its own.': 'Isto não pode ter um acesso próprio.',
  'People get access here by joining the teamspace.':
    'As pessoas recebem acesso aqui ao entrar no espaço de equipe.',
  'This Desk sits in no teamspace.': 'Este Desk não está em nenhum espaço de equipe.',
  'There is nothing above this to take access from.':
    'Não há nada acima disto de onde herdar o acesso.',
  'Personal content can’t be shared. Move it to a workspace first.':
    'Conteúdo pessoal não pode ser compartilhado. Mova-o antes para um espaço de trabalho.',
  'This teamspace isn’t here any more.': 'Este espaço de equipe não existe mais.',
  'The access chosen for this note isn’t here any more.':
    'O acesso escolhido para esta nota não existe mais.',
  "A policy's grants are an object of recipients and roles.":
    'As permissões de uma política são um objeto de destinatários e papéis.',
  'A policy has between 1 and 500 grants.': 'Uma política tem de 1 a 500 permissões.',
  'A grant names a workspace, teamspace or account.':
    'Uma permissão indica um espaço de trabalho, um espaço de equipe ou uma conta.',
  'A grant gives a viewer, commenter, editor or manager role.':
    'Uma permissão dá o papel de leitor, comentarista, editor ou gestor.',
  'A policy keeps a Manager.': 'Uma política precisa manter um gestor.',
  'A sharing move says share: true.': 'Uma mudança que compartilha diz share: true.',
  'Keeping policy on move says keepPolicy: true.': 'Manter o acesso ao mover diz keepPolicy: true.',
  'Choose either share or keepPolicy when moving.': 'Ao mover, escolha share ou keepPolicy.',

  // Desks, folders and their items
  'This can’t be renamed.': 'Isto não pode ser renomeado.',
  'General keeps its name.': 'O nome de Geral não muda.',
  'Items can’t be moved to other content like this. Copy them instead.':
    'Não é possível mover itens assim para outro conteúdo. Copie-os.',
  'A folder can’t be moved into itself.': 'Uma pasta não pode ser movida para dentro de si mesma.',
  'Other people see what is there. Choose who sees this.':
    'Outras pessoas veem o que está lá. Escolha quem vê isto.',
  'This can’t be deleted.': 'Isto não pode ser excluído.',
  'This can’t be moved.': 'Isto não pode ser movido.',
  'Only General keeps shortcuts that show elsewhere.':
    'Só Geral guarda atalhos que aparecem em outros lugares.',
  'This can’t have a shortcut.': 'Isto não pode ter um atalho.',
  'Choose a teamspace for this Desk.': 'Escolha um espaço de equipe para este Desk.',
  'General can’t be archived or deleted.': 'Geral não pode ser arquivado nem excluído.',
  'This isn’t in the trash.': 'Isto não está na lixeira.',
  'This isn’t in the trash any more.': 'Isto não está mais na lixeira.',
  'Restore the Desk of this first.': 'Restaure antes o Desk disto.',
  'You don’t have permission to delete this for good.':
    'Você não tem permissão para excluir isto de vez.',
  'A Desk resource is a Desk or a base.': 'Este recurso precisa ser um Desk ou uma base.',
  'A teamspace is named by its teamspace__ ID.':
    'Um espaço de equipe é indicado pelo seu ID teamspace__.',

  // Documents and files
  'What is written here can’t be read by the editor.':
    'O editor não consegue ler o que está escrito aqui.',
  'This file isn’t a text.': 'Este arquivo não é um texto.',
  'This change doesn’t fit the document.': 'Esta alteração não se encaixa no documento.',
  'This can’t be written in together.': 'Não é possível escrever aqui em conjunto.',
  'This file version isn’t here any more.': 'Esta versão do arquivo não existe mais.',
  'This file version is not on this device yet.':
    'Esta versão do arquivo ainda não está neste dispositivo.',
  'This content is nested too deeply.': 'Este conteúdo tem níveis demais.',
  'Document mentions need a Desk content, person, agent or file reference.':
    'As menções em documentos precisam indicar um conteúdo de Desk, uma pessoa, um agente ou um arquivo.',
  'A document needs version 1.': 'Um documento precisa da versão 1.',
  'A document supports at most 1,000,000 characters.':
    'Um documento aceita no máximo 1.000.000 de caracteres.',
  'A document needs a readable editor state.':
    'Um documento precisa de um estado de editor legível.',
  'Document nodes need a supported type, version and bounded hierarchy.':
    'As partes de um documento precisam de tipo e versão aceitos e de uma hierarquia limitada.',
  'Document children must be nodes.': 'O conteúdo de um documento precisa ser feito de partes.',
  'A document needs a root with children.': 'Um documento precisa de uma raiz com conteúdo.',
  'Invalid mention.': 'Menção inválida.',
  'Unsupported mention version.': 'Versão de menção não aceita.',
  'A title mention has start, label, href and kind.':
    'Uma menção no título tem start, label, href e kind.',
  'A title mention starts inside its title.': 'Uma menção no título começa dentro do título.',
  'A title mention needs a label of 1–240 characters.':
    'Uma menção no título precisa de um rótulo de 1 a 240 caracteres.',
  'A title mention names Desk content or a person.':
    'Uma menção no título indica um conteúdo de Desk ou uma pessoa.',
  'A title mention kind is a short lowercase word.':
    'O tipo de uma menção no título é uma palavra curta em minúsculas.',
  'Title mentions need a list of at most 20.': 'Um título aceita no máximo 20 menções.',
  'Each title mention needs its label at its place in the title, in order.':
    'Cada menção precisa do seu rótulo no lugar certo do título, em ordem.',
  'Send a title’s mentions with the title.': 'Envie as menções de um título junto com ele.',
  'Choose a valid file media type.': 'Escolha um tipo de arquivo válido.',
  'File bytes must be base64 (16 MiB maximum).':
    'O conteúdo do arquivo precisa estar em base64 (no máximo 16 MiB).',
  'File bytes must use canonical base64 (16 MiB maximum).':
    'O conteúdo do arquivo precisa estar em base64 canônico (no máximo 16 MiB).',
  'Choose a folder on the server.': 'Escolha uma pasta no servidor.',
  'Choose a folder on the server by its full path.':
    'Escolha uma pasta no servidor pelo caminho completo.',

  // Web links
  'Unsupported or missing web link fields.':
    'Há campos do link da web que faltam ou não são aceitos.',
  'A web link needs an http or https address.':
    'Um link da web precisa de um endereço http ou https.',
  'A web link address has 1–2048 characters.':
    'O endereço de um link da web tem de 1 a 2048 caracteres.',
  'A web link address cannot carry a user name or password.':
    'O endereço de um link da web não pode ter nome de usuário nem senha.',
  'A preview names the address it was read for.': 'Uma prévia indica o endereço do qual foi lida.',
  "A web link's preview title has at most 300 characters.":
    'O título da prévia de um link da web tem no máximo 300 caracteres.',
  "A web link's description has at most 1000 characters.":
    'A descrição de um link da web tem no máximo 1000 caracteres.',
  "A web link's provider has at most 80 characters.":
    'O provedor de um link da web tem no máximo 80 caracteres.',
  "A web link's icon is an image data URL of at most 16 KiB.":
    'O ícone de um link da web é uma imagem em data URL de no máximo 16 KiB.',
  "A web link's thumbnail is an image data URL of at most 48 KiB.":
    'A miniatura de um link da web é uma imagem em data URL de no máximo 48 KiB.',
  'A preview says when it was read.': 'Uma prévia diz quando foi lida.',
  'Send the address as webLinkAddress writes it.':
    'Envie o endereço como webLinkAddress o escreve.',
  'A web link name needs 1–240 characters.':
    'O nome de um link da web precisa de 1 a 240 caracteres.',
  'A named web link says named: true.': 'Um link da web com nome diz named: true.',
  'Unsupported web link command.': 'Comando de link da web não aceito.',

  // Comments
  'Only the person who wrote a comment can edit it.':
    'Só quem escreveu um comentário pode editá-lo.',
  'Only the person who wrote a comment, or a manager, can delete it.':
    'Só quem escreveu um comentário, ou um gestor, pode excluí-lo.',
  'This comment asks no agent.': 'Este comentário não pede nada a um agente.',
  'This agent runs on another computer.': 'Este agente funciona em outro computador.',
  'Comments go on shared content of a workspace.':
    'Os comentários ficam em conteúdo compartilhado de um espaço de trabalho.',
  'Unsupported comment fields.': 'Campos de comentário não aceitos.',
  'A comment holds at most 64 KiB.': 'Um comentário tem no máximo 64 KiB.',
  'A card must hold 1–128 characters.': 'Um cartão precisa ter de 1 a 128 caracteres.',
  'Choose where the comment goes: the whole item, text, a card or a file version.':
    'Escolha onde fica o comentário: no item inteiro, em um texto, em um cartão ou em uma versão do arquivo.',
  'Choose a reaction, and whether to add it.': 'Escolha uma reação e se ela será adicionada.',
  'Choose where the agent request is.': 'Escolha em que ponto está o pedido ao agente.',
  'Say whether the thread is resolved.': 'Diga se a conversa está resolvida.',
  'Say whether to include resolved threads.': 'Diga se as conversas resolvidas devem aparecer.',
  'Unknown comment command.': 'Comando de comentário desconhecido.',

  // Relations
  'This relation type is already there.': 'Este tipo de relação já existe.',
  'This relation type isn’t here any more.': 'Este tipo de relação não existe mais.',
  'There can be at most {count} relation types.': 'Pode haver no máximo {count} tipos de relação.',
  'One relation still uses “{type}”. Remove it first.':
    'Uma relação ainda usa “{type}”. Remova-a antes.',
  '{count} relations still use “{type}”. Remove them first.':
    '{count} relações ainda usam “{type}”. Remova-as antes.',
  'A relation belongs to the item it is made on.': 'Uma relação pertence ao item em que é criada.',
  'The quoted text isn’t there any more. Quote it as it stands now.':
    'O texto citado não está mais lá. Cite-o como está agora.',
  'The quote appears more than once in "{title}"; quote more of the surrounding text.':
    'A citação aparece mais de uma vez em "{title}"; cite mais do texto ao redor.',
  'The quote does not appear in revision {revision} of "{title}". Quote its text exactly.':
    'A citação não aparece na revisão {revision} de "{title}". Cite o texto exatamente.',
  'Evidence quotes a page, a folder, an Overview, a task or a record.':
    'Uma evidência cita uma nota, uma pasta, uma Visão geral, uma tarefa ou um registro.',
  'Evidence needs the source revision it quotes.':
    'Uma evidência precisa da revisão da fonte que cita.',
  'Choose a registered predicate.': 'Escolha um tipo de relação que exista.',
  'Choose a predicate code.': 'Escolha o código de um tipo de relação.',
  'User predicates use a user: code.':
    'Os tipos de relação criados por pessoas usam um código user:.',
  'Unsupported relation fields.': 'Campos de relação não aceitos.',
  'Unknown relation command.': 'Comando de relação desconhecido.',
  'Choose incoming, outgoing or all relations.':
    'Escolha as relações que chegam, as que saem ou todas.',
  'Choose a connected group.': 'Escolha um grupo de itens conectados.',
  'A cursor pages one connected group.': 'Um cursor percorre um só grupo de itens conectados.',
  'Choose a page of 1–{limit} {items}.': 'Escolha uma página de 1 a {limit} {items}.',
  relations: 'relações',
  items: 'itens',
  '{name} must contain 1–{limit} characters.': '{name}: use de 1 a {limit} caracteres.',
  Label: 'Rótulo',
  'Inverse label': 'Rótulo inverso',

  // Icons
  'An icon is a name and an optional color.': 'Um ícone é um nome e, se quiser, uma cor.',
  'Choose an icon: a Tabler icon name or one emoji.':
    'Escolha um ícone: o nome de um ícone Tabler ou um emoji.',
  'Choose an icon color.': 'Escolha uma cor para o ícone.',
  'Unsupported icon command.': 'Comando de ícone não aceito.',

  // Views of a Desk
  'Unsupported or missing view fields.': 'Há campos da visualização que faltam ou não são aceitos.',
  'A view lists tasks, records or a plugin’s records.':
    'Uma visualização lista tarefas, registros ou os registros de um plugin.',
  'A view of tasks says which tasks it lists.':
    'Uma visualização de tarefas diz quais tarefas lista.',
  'Choose a supported view layout.': 'Escolha um formato de visualização aceito.',
  'Only a view of tasks shows as a board.': 'Só uma visualização de tarefas aparece como quadro.',
  'Only a view of tasks chooses tasks.': 'Só uma visualização de tarefas escolhe tarefas.',
  'Choose how the view sorts: created, updated or title.':
    'Escolha como a visualização ordena: criação, atualização ou título.',
  'Choose how the view sorts its tasks.': 'Escolha como a visualização ordena as tarefas.',
  'Choose open, done or all tasks.': 'Escolha as tarefas abertas, as concluídas ou todas.',
  'Choose anyone’s, your own or unassigned tasks.':
    'Escolha as tarefas de qualquer pessoa, as suas ou as sem responsável.',
  'A view name needs 1–240 characters.':
    'O nome de uma visualização precisa de 1 a 240 caracteres.',
  'Unsupported view command.': 'Comando de visualização não aceito.',

  // Requests
  'Content identities must be opaque UUIDs.': 'As identidades de conteúdo precisam ser UUIDs.',
  'Unsupported content fields.': 'Campos de conteúdo não aceitos.',
  'Content text must contain {least}–{limit} characters.':
    'O texto precisa ter de {least} a {limit} caracteres.',
  '{subject} must contain {least}–{limit} characters.':
    '{subject}: use de {least} a {limit} caracteres.',
  '{subject} supports at most {limit} entries.': '{subject}: no máximo {limit} itens.',
  '{subject} must be base64 ({size} KiB maximum).': '{subject}: use base64 (no máximo {size} KiB).',
  'A state vector': 'Vetor de estado',
  'A document update': 'Atualização do documento',
  'Invalid content command.': 'Comando de conteúdo inválido.',
  'Unknown content command.': 'Comando de conteúdo desconhecido.',
  'Content commands require resource revisions.':
    'Os comandos de conteúdo precisam das revisões dos recursos.',
  'Invalid content revision.': 'Revisão de conteúdo inválida.',
  'Choose 1–256 content commands.': 'Escolha de 1 a 256 comandos de conteúdo.',
  'Content operation is too large.': 'A operação de conteúdo é grande demais.',
  'Choose a content request.': 'Escolha um pedido de conteúdo.',
  'Unknown content request.': 'Pedido de conteúdo desconhecido.',
  'Invalid content change cursor.': 'Cursor de alterações de conteúdo inválido.',
  'A query across stores names 2 to 32 stores.': 'Esta consulta indica de 2 a 32 repositórios.',
  'Each store answers once.': 'Cada repositório responde uma vez.',
  "The stores' parts must be one query.":
    'As partes de cada repositório precisam formar uma só consulta.',
  'Ask for 1 to 1000 records.': 'Peça de 1 a 1000 registros.',
  'Choose at most 200 files.': 'Escolha no máximo 200 arquivos.',
  'Enter text to search for.': 'Digite um texto para pesquisar.',
  'This change builds on others that aren’t here yet.':
    'Esta alteração depende de outras que ainda não estão aqui.',
  'This change could not be saved.': 'Não foi possível salvar esta alteração.',
  'The bytes of this file aren’t here yet.': 'Os dados deste arquivo ainda não estão aqui.',
  'Only your own calendar takes events from other calendars.':
    'Só o seu próprio calendário recebe eventos de outros calendários.',
})
