import { sentences } from './list.ts'

/** About agents: their Desks, chats and browsers, and what runs for them. */
export const agents = sentences({
  // A Desk's agent
  'This Desk can’t become an agent.': 'Este Desk não pode virar um agente.',
  'A heartbeat wakes an agent every 5 to 1440 minutes.':
    'Um agente pode acordar sozinho a cada 5 a 1440 minutos.',
  'An agent keeps at most 20 schedules.': 'Um agente tem no máximo 20 agendamentos.',
  'Unsupported schedule fields.': 'Campos de agendamento não aceitos.',
  'Each schedule has its own ID.': 'Cada agendamento tem o próprio ID.',
  'A schedule runs at a time of day (HH:MM).':
    'Um agendamento funciona em um horário do dia (HH:MM).',
  'A schedule runs on one to seven different days of the week.':
    'Um agendamento funciona em um a sete dias diferentes da semana.',
  'A schedule names its time zone.': 'Um agendamento indica o seu fuso horário.',
  'What a schedule does is at most 2000 characters.':
    'O que um agendamento faz tem no máximo 2000 caracteres.',
  'Unsupported agent events.': 'Eventos de agente não aceitos.',
  'Unsupported agent fields.': 'Campos de agente não aceitos.',
  'An agent turns messages from other agents off, or leaves them on.':
    'Um agente desativa as mensagens de outros agentes ou as deixa ativas.',
  'An agent runs on a server.': 'Um agente funciona em um servidor.',
  'Unsupported agent color.': 'Cor de agente não aceita.',
  'Unsupported agent shape.': 'Personagem de agente não aceito.',
  'Unsupported agent finish.': 'Acabamento de agente não aceito.',
  'An agent names its time zone.': 'Um agente indica o seu fuso horário.',
  'Unsupported agent command.': 'Comando de agente não aceito.',

  // Sessions and what runs
  'Invalid agent session reference.': 'Referência de sessão de agente inválida.',
  'Choose a valid agent session.': 'Escolha uma sessão de agente válida.',
  'Invalid agent session encoding.': 'Codificação de sessão de agente inválida.',
  'Restore the original OpenCode backend to migrate this session binding.':
    'Restaure o backend original do OpenCode para migrar o vínculo desta sessão.',
  'Unsupported execution fields.': 'Campos de execução não aceitos.',
  'Invalid execution request.': 'Pedido de execução inválido.',
  'Unsupported execution request.': 'Pedido de execução não aceito.',
  'Execution changes require a revision and 1–128 commands.':
    'Alterações de execução precisam de uma revisão e de 1 a 128 comandos.',
  'Invalid execution command.': 'Comando de execução inválido.',
  'Unsupported execution command.': 'Comando de execução não aceito.',
  'Invalid execution resource.': 'Recurso de execução inválido.',
  'Unsupported execution resource kind.': 'Tipo de recurso de execução não aceito.',
  'Native conversation identity does not match its session key.':
    'A identidade da conversa não corresponde à chave da sessão.',
  'Invalid conversation creation time.': 'Data de criação da conversa inválida.',
  'Invalid terminal creation time.': 'Data de criação do terminal inválida.',
  'Invalid agent chat.': 'Chat de agente inválido.',
  'Invalid agent thread time.': 'Data da conversa do agente inválida.',
  'A thread is neither the Main chat nor a run.':
    'Uma conversa não é o chat principal nem uma execução.',
  'Invalid agent run.': 'Execução de agente inválida.',
  'Invalid agent run time.': 'Data da execução do agente inválida.',
  'A run is not the Main chat.': 'Uma execução não é o chat principal.',
  'Invalid execution text.': 'Texto de execução inválido.',
  'Execution directories must be absolute.':
    'As pastas de execução precisam de caminhos completos.',
  'Execution bindings changed. Read them again before changing them.':
    'Os vínculos de execução mudaram. Leia-os de novo antes de alterá-los.',

  // Importing conversations
  'Invalid import command.': 'Comando de importação inválido.',
  'Unknown import command.': 'Comando de importação desconhecido.',
  'Read between 1 and 365 days of history.': 'Leia de 1 a 365 dias de histórico.',
  'Choose the conversations to connect.': 'Escolha as conversas a conectar.',
  'Invalid proposal run.': 'Rodada de propostas inválida.',
  'Propose between 1 and 20 Desks.': 'Proponha de 1 a 20 Desks.',
  'Write an instruction of at most 500 characters.':
    'Escreva uma instrução de no máximo 500 caracteres.',
  'Too many conversations for one proposal run.': 'Conversas demais para uma rodada de propostas.',
  'Invalid import proposal.': 'Proposta de importação inválida.',
  'Invalid Overview draft.': 'Rascunho da Visão geral inválido.',
  'Invalid Overview note.': 'Nota da Visão geral inválida.',

  // Browsers that agents use
  'Invalid agent browser command.': 'Comando do navegador do agente inválido.',
  'Invalid browser input order.': 'Ordem de entrada no navegador inválida.',
  'Invalid browser input.': 'Entrada no navegador inválida.',
  'Invalid agent browser answer.': 'Resposta do navegador do agente inválida.',
  'Invalid agent browsers.': 'Navegadores de agentes inválidos.',
  'Invalid agent browser.': 'Navegador de agente inválido.',
  'Invalid agent browser frame event.': 'Imagem do navegador do agente inválida.',
  'Invalid browser state.': 'Estado do navegador inválido.',
  'Invalid browser request.': 'Pedido do navegador inválido.',
  'Invalid browser grant.': 'Permissão do navegador inválida.',

  // Their themes
  'Expected agent themes keyed by provider.': 'Os temas de agentes precisam vir por provedor.',
  'Expected a provider theme.': 'Falta o tema de um provedor.',
  'Agent themes exceed 64 KiB.': 'Os temas de agentes passam de 64 KiB.',
  'Unsupported agent theme field or provider.': 'Campo ou provedor não aceito no tema do agente.',
  'Choose an OpenCode theme name or definition, not both.':
    'Escolha o nome ou a definição de um tema do OpenCode, não os dois.',
  'Invalid OpenCode theme name.': 'Nome de tema do OpenCode inválido.',
  'Invalid OpenCode theme mode.': 'Modo de tema do OpenCode inválido.',
  'Invalid Claude Code theme name.': 'Nome de tema do Claude Code inválido.',
  'Invalid Codex theme name.': 'Nome de tema do Codex inválido.',
  'OpenCode requires a theme definition object.':
    'O OpenCode precisa de um objeto que defina o tema.',
  'OpenCode V2 themes require base and at least one light/dark palette.':
    'Temas V2 do OpenCode precisam de base e de ao menos uma paleta clara ou escura.',
  'Unsupported OpenCode theme schema.': 'Formato de tema do OpenCode não aceito.',
  'Agent theme definition is too complex.': 'A definição do tema do agente é complexa demais.',
  'Invalid agent theme token.': 'Valor inválido no tema do agente.',
  'Native theme tokens must be colors, references or categorical hue names.':
    'Os valores de um tema precisam ser cores, referências ou nomes de matizes.',
})
