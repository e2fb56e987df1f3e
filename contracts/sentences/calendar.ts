import { sentences } from './list.ts'

/** About events, and the calendars that they come from. */
export const calendar = sentences({
  'This event repeats already.': 'Este evento já se repete.',
  'All-day events repeat by days, others at times.':
    'Eventos de dia inteiro se repetem por dias; os outros, em horários.',
  'This part of the series isn’t here any more.': 'Esta parte da série não existe mais.',
  'An event must end after it starts.': 'Um evento precisa terminar depois de começar.',
  'This event belongs to a calendar that you can only view.':
    'Este evento é de uma agenda que você só pode ver.',
  'Choose a calendar color.': 'Escolha uma cor para a agenda.',
  'Link each Desk once.': 'Vincule cada Desk uma vez.',
  'Plan each task once in a block.': 'Planeje cada tarefa uma vez em um bloco.',
  'An event is all-day or timed at both ends.':
    'Um evento é de dia inteiro ou tem horário no início e no fim.',
  'An event lasts at most 366 days.': 'Um evento dura no máximo 366 dias.',
  'Choose a positive event duration.': 'Escolha uma duração positiva para o evento.',
  'Events repeat on a schedule.': 'Eventos se repetem em datas fixas.',
  "Change an event's start and end together.": 'Mude juntos o início e o fim de um evento.',
  'Choose an event change.': 'Escolha o que mudar no evento.',
  'Edit all events or this and following events.': 'Edite todos os eventos ou este e os seguintes.',
  'Only this-and-following edits start from an occurrence.':
    'Só edições deste e dos seguintes começam em uma ocorrência.',
  'An event note names its event’s day as YYYY-MM-DD.':
    'Uma nota de evento indica o dia do evento como YYYY-MM-DD.',

  // Requests
  'Unsupported or missing calendar fields.': 'Há campos da agenda que faltam ou não são aceitos.',
  'Calendar segments need stable IDs.': 'As partes de uma série precisam de IDs estáveis.',
  'Calendar text': 'Texto da agenda',
  'A calendar list': 'Lista da agenda',
  'Invalid calendar command.': 'Comando de agenda inválido.',
  'Unknown calendar command.': 'Comando de agenda desconhecido.',
  'Choose a finite calendar window of at most 400 days.':
    'Escolha um período da agenda de no máximo 400 dias.',
  'Details are available for specific events.':
    'Os detalhes estão disponíveis para eventos específicos.',

  // Calendars of other providers
  'A call joins at an https address.': 'Uma chamada acontece em um endereço https.',
  'Invalid calendar guest.': 'Convidado inválido.',
  'Invalid invitation answer.': 'Resposta ao convite inválida.',
  'Invalid external calendar access.': 'Acesso inválido à agenda externa.',
  'Invalid external calendar origin.': 'Origem inválida da agenda externa.',
  'Unknown calendar sync command.': 'Comando de sincronização de agenda desconhecido.',
  'Invalid calendar sync command.': 'Comando de sincronização de agenda inválido.',
  'Choose how to sign in.': 'Escolha como entrar.',
  'Unknown calendar provider.': 'Provedor de agenda desconhecido.',
  'Choose a calendar.': 'Escolha uma agenda.',
  'Choose a calendar sync change.': 'Escolha o que mudar na sincronização da agenda.',
  'Choose two-way or into Zarvo.': 'Escolha nos dois sentidos ou só para o Zarvo.',
  'Invalid calendar sync option.': 'Opção de sincronização de agenda inválida.',
  'Invalid connection.': 'Conexão inválida.',
  'Invalid calendar account.': 'Conta de agenda inválida.',
  'Invalid calendar link.': 'Vínculo de agenda inválido.',
  'Enter the OAuth app’s {subject}.': 'Informe o {subject} do app OAuth.',
  'client ID': 'client ID',
  'client secret': 'client secret',
})
