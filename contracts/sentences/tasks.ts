import { sentences } from './list.ts'

/** About tasks: their dates and series, their settings and what they wait for. */
export const tasks = sentences({
  // What a person does with them
  'Only members of the workspace can be assigned.':
    'Só membros do espaço de trabalho podem ser responsáveis.',
  'Personal tasks are yours alone.': 'As tarefas pessoais são só suas.',
  'These tasks would wait for each other.': 'Estas tarefas esperariam uma pela outra.',
  'This Desk’s tasks don’t have this status any more.':
    'As tarefas deste Desk não têm mais este status.',
  'This Desk’s tasks don’t have this field any more.':
    'As tarefas deste Desk não têm mais este campo.',
  'Undo its completion to reopen this task.': 'Desfaça a conclusão desta tarefa para reabri-la.',
  'This task is closed already.': 'Esta tarefa já está encerrada.',
  'This task is open already.': 'Esta tarefa já está aberta.',
  'Another task has to be finished first.': 'Outra tarefa precisa ser concluída antes.',
  '“{task}” has to be finished first.': '“{task}” precisa ser concluída antes.',
  'Finish the subtasks of “{task}” first.': 'Conclua antes as subtarefas de “{task}”.',
  'Reopen “{task}” first.': 'Reabra “{task}” antes.',
  'These task defaults aren’t here.': 'Estes padrões de tarefas não estão aqui.',
  'Only the teamspace’s Managers change its task defaults.':
    'Só os gestores do espaço de equipe mudam os padrões de tarefas dele.',
  'Repeating tasks can’t move to another Desk yet.':
    'Tarefas que se repetem ainda não podem mudar de Desk.',

  // Series
  'Only repeating tasks can be skipped.': 'Só tarefas que se repetem podem ser puladas.',
  'Give the task the date that it repeats from first.':
    'Dê antes à tarefa a data a partir da qual ela se repete.',
  'This task repeats already.': 'Esta tarefa já se repete.',
  'This series goes on already.': 'Esta série já continua.',
  'Choose a date to go on from.': 'Escolha uma data para continuar.',
  'The next one was already changed. Delete it first to undo this.':
    'A próxima já foi alterada. Exclua-a antes para desfazer isto.',
  'This task isn’t part of the series any more.': 'Esta tarefa não faz mais parte da série.',
  'Delete the series to delete its main task.':
    'Exclua a série para excluir a tarefa principal dela.',
  'This subtask can’t be added there.': 'Esta subtarefa não pode ser adicionada aí.',
  'Subtasks can only wait for others of the same series.':
    'Subtarefas só podem esperar por outras da mesma série.',
  'This occurrence isn’t part of the series any more.':
    'Esta ocorrência não faz mais parte da série.',
  'This series was split too often. Change all of its occurrences instead.':
    'Esta série foi dividida vezes demais. Altere todas as ocorrências dela.',
  'This repeats too often to be shown for so long a time. Choose a shorter one.':
    'Isto se repete demais para ser mostrado por tanto tempo. Escolha um período menor.',
  'This repeats too often. Let more time pass in between.':
    'Isto se repete demais. Deixe passar mais tempo entre uma vez e outra.',
  'It can’t repeat like this. Choose other dates.':
    'Não é possível repetir assim. Escolha outras datas.',
  'These dates never come. Choose others.': 'Estas datas nunca chegam. Escolha outras.',

  // Dates and repetition
  'Choose a valid task date.': 'Escolha uma data de tarefa válida.',
  'Choose a valid all-day date.': 'Escolha uma data de dia inteiro válida.',
  'Choose a valid date, time and time zone.': 'Escolha data, hora e fuso horário válidos.',
  'Choose a valid task offset.': 'Escolha um intervalo válido para a tarefa.',
  'Choose all-day or timed repetition.': 'Escolha repetição de dia inteiro ou com horário.',
  'Choose the time zone that interprets this series.':
    'Escolha o fuso horário em que esta série é lida.',
  'Repeat from the start date or the deadline.': 'Repita a partir do início ou do prazo.',
  'Choose a valid date.': 'Escolha uma data válida.',
  'Choose a valid local date and time.': 'Escolha data e hora locais válidas.',
  'All-day series repeat by days, weeks, months or years.':
    'Séries de dia inteiro se repetem por dias, semanas, meses ou anos.',
  'Choose a positive occurrence count.': 'Escolha um número positivo de ocorrências.',
  'Choose the previous or next valid date for missing days.':
    'Para dias que não existem, escolha a data válida anterior ou a seguinte.',
  'Choose a schedule.': 'Escolha quando se repete.',
  'Choose fixed or completion-relative repetition.':
    'Escolha repetição em datas fixas ou a partir da conclusão.',
  'Unsupported recurrence rule part: {part}.': 'Parte da regra de repetição não aceita: {part}.',
  'A recurrence rule needs a supported FREQ.': 'Uma regra de repetição precisa de um FREQ aceito.',
  'Use COUNT or UNTIL, not both.': 'Use COUNT ou UNTIL, não os dois.',
  'SKIP requires RSCALE.': 'SKIP precisa de RSCALE.',
  'Choose a supported calendar: Gregorian, Chinese, Hebrew or Indian.':
    'Escolha um calendário aceito: gregoriano, chinês, hebraico ou indiano.',
  'SKIP must be OMIT, BACKWARD or FORWARD.': 'SKIP precisa ser OMIT, BACKWARD ou FORWARD.',
  '{name} must be a positive integer.': '{name}: use um número inteiro positivo.',
  INTERVAL: 'INTERVAL',
  COUNT: 'COUNT',
  'A timed UNTIL is a UTC date-time (YYYYMMDDTHHMMSSZ).':
    'Um UNTIL com horário é uma data e hora em UTC (YYYYMMDDTHHMMSSZ).',
  'An all-day UNTIL is a date (YYYYMMDD).': 'Um UNTIL de dia inteiro é uma data (YYYYMMDD).',
  'All-day series repeat by day or longer, without times.':
    'Séries de dia inteiro se repetem por dia ou mais, sem horários.',

  // Settings and fields
  '“{field}” can’t hold this value.': '“{field}” não aceita este valor.',
  '“{status}” can’t change its category. Add another status instead.':
    '“{status}” não pode mudar de categoria. Adicione outro status.',
  '“{field}” can’t change its type. Add another field instead.':
    '“{field}” não pode mudar de tipo. Adicione outro campo.',
  'A workflow needs open, Done and Canceled states.':
    'Um fluxo precisa de status abertos, de Concluída e de Cancelada.',
  'Workflow states map to Backlog, To do, In progress, Done or Canceled.':
    'Os status de um fluxo correspondem a Backlog, A fazer, Em andamento, Concluída ou Cancelada.',
  'Choose a supported field type.': 'Escolha um tipo de campo aceito.',
  'Only select fields have options.': 'Só campos de seleção têm opções.',
  'Choose an active default workflow.': 'Escolha um fluxo padrão ativo.',
  'Number fields must be finite.': 'Campos de número precisam de um número finito.',
  'Date-time fields need a time zone.': 'Campos de data e hora precisam de um fuso horário.',
  'Too many task field values.': 'Valores demais nos campos da tarefa.',
  'Choose a task priority.': 'Escolha uma prioridade para a tarefa.',
  'Use each label once.': 'Use cada etiqueta uma vez.',
  'Assign a task to a person’s account or leave it unassigned.':
    'Atribua a tarefa à conta de uma pessoa ou deixe-a sem responsável.',
  'Task definitions need stable IDs.': 'As definições de tarefas precisam de IDs estáveis.',
  '{subject} need stable IDs.': '{subject}: use IDs estáveis.',
  '{subject} need unique IDs.': '{subject}: use cada ID uma vez.',
  'Task definitions': 'Definições de tarefas',
  'Invalid {subject} retirement.': 'Desativação inválida de {subject}.',
  workflow: 'fluxo',
  state: 'status',
  option: 'opção',
  field: 'campo',

  // Requests
  'Unsupported or missing task fields.': 'Há campos da tarefa que faltam ou não são aceitos.',
  'Task text': 'Texto da tarefa',
  'A task list': 'Lista da tarefa',
  'Invalid task cascade.': 'Opção inválida para as subtarefas.',
  'Choose a task change.': 'Escolha o que mudar na tarefa.',
  'Choose an informational or enforced dependency.':
    'Escolha uma dependência informativa ou obrigatória.',
  'Link each blocking task once.': 'Vincule cada tarefa bloqueadora uma vez.',
  'Edit this and future occurrences, or the whole series.':
    'Edite esta ocorrência e as próximas, ou a série inteira.',
  'A this-and-future edit starts at an occurrence.':
    'Uma edição desta e das próximas começa em uma ocorrência.',
  'Choose a series change.': 'Escolha o que mudar na série.',
  'Invalid task command.': 'Comando de tarefa inválido.',
  'Unknown task command.': 'Comando de tarefa desconhecido.',
  "Query 'all' Desks or at most 500 named Desks.":
    'Consulte todos os Desks ou no máximo 500 indicados.',
  'Query one or more distinct Desks.': 'Consulte um ou mais Desks diferentes.',
  'This field filter takes no value.': 'Este filtro de campo não leva valor.',
  'Unknown field filter.': 'Filtro de campo desconhecido.',
  'Unknown task category.': 'Categoria de tarefa desconhecida.',
  'Filter by self or unassigned.': 'Filtre pelas suas tarefas ou pelas sem responsável.',
  'Unknown priority.': 'Prioridade desconhecida.',
  'Choose a finite occurrence window of at most 400 days.':
    'Escolha um período de no máximo 400 dias.',
  'Unknown task sort.': 'Ordenação de tarefas desconhecida.',
  'Details are available for specific tasks.':
    'Os detalhes estão disponíveis para tarefas específicas.',
  'Page sizes are 1–200.': 'Cada página tem de 1 a 200 itens.',
})
