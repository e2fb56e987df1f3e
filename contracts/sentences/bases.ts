import { sentences } from './list.ts'

/** About bases: their records, their Ruzavures and their views. */
export const bases = sentences({
  'This base isn’t here any more.': 'Esta base não existe mais.',
  'A base holds records, Ruzavures and views only.':
    'Uma base guarda só registros, Ruzavures e visualizações.',
  'Ruzavures and the views of a base stay in a base.':
    'Os Ruzavures e as visualizações de uma base ficam em uma base.',
  'A base has no tasks and events.': 'Uma base não tem tarefas nem eventos.',

  // Records and their values
  'Only the records of a base carry Ruzavures.': 'Só os registros de uma base têm Ruzavures.',
  'This base doesn’t have this field any more.': 'Esta base não tem mais este campo.',
  'Choose a main Ruzavure of this base.': 'Escolha um Ruzavure principal desta base.',
  'This base doesn’t have this Ruzavure any more.': 'Esta base não tem mais este Ruzavure.',
  '“{role}” doesn’t go with “{main}”.': '“{role}” não combina com “{main}”.',
  '“{role}” doesn’t go with this record.': '“{role}” não combina com este registro.',
  '“{field}” links records, which is done with relations.':
    '“{field}” liga registros, o que se faz com relações.',
  '“{field}” holds at most 128 KiB of text.': '“{field}” aceita no máximo 128 KiB de texto.',
  '“{field}” needs an http or https address.': '“{field}” precisa de um endereço http ou https.',
  '“{field}” holds one record only.': '“{field}” aceita só um registro.',
  'This record is “{relation}” of another one already.':
    'Este registro já é “{relation}” de outro.',
  'The destination base has no active main Ruzavure.':
    'A base de destino não tem um Ruzavure principal ativo.',
  'Choose record fields.': 'Escolha os campos do registro.',
  'A record supports at most 1 MiB of fields.': 'Um registro aceita no máximo 1 MiB de campos.',
  'Too many record field values.': 'Valores demais nos campos do registro.',
  'Record fields are named by field ID.': 'Os campos de um registro são indicados pelo ID.',
  'Choose a valid field value.': 'Escolha um valor válido para o campo.',

  // Ruzavures
  'Records hold values of “{field}”, so its type can’t change. Add another field.':
    'Há registros com valores em “{field}”, por isso o tipo dele não pode mudar. Adicione outro campo.',
  'A base has at most {count} Ruzavures.': 'Uma base tem no máximo {count} Ruzavures.',
  'Another Ruzavure of this base already has one of these fields.':
    'Outro Ruzavure desta base já tem um destes campos.',
  'Unsupported or missing Ruzavure fields.': 'Há campos do Ruzavure que faltam ou não são aceitos.',
  '{subject} needs 1–80 characters.': '{subject}: use de 1 a 80 caracteres.',
  'A view name': 'Nome da visualização',
  'A field name': 'Nome do campo',
  'A Ruzavure name': 'Nome do Ruzavure',
  'A Ruzavure plural name': 'Nome do Ruzavure no plural',
  'Ruzavure fields and options': 'Campos e opções do Ruzavure',
  Ruzavure: 'Ruzavure',
  'A number format is a currency or a percent.':
    'Um formato de número é uma moeda ou uma porcentagem.',
  'A number format is a currency (an ISO 4217 code such as BRL) or a percent.':
    'Um formato de número é uma moeda (um código ISO 4217, como BRL) ou uma porcentagem.',
  'Only number fields have a format.': 'Só campos de número têm formato.',
  'Only relation fields have relation settings.':
    'Só campos de relação têm configurações de relação.',
  'Choose how many records each side of the relation holds.':
    'Escolha quantos registros cada lado da relação aceita.',
  'Choose a Ruzavure icon: a Tabler icon name or one emoji.':
    'Escolha um ícone para o Ruzavure: o nome de um ícone Tabler ou um emoji.',
  'Choose a Ruzavure color.': 'Escolha uma cor para o Ruzavure.',
  "Say whether the Ruzavure can be a record's main one.":
    'Diga se o Ruzavure pode ser o principal de um registro.',
  'A Ruzavure has at most 64 fields.': 'Um Ruzavure tem no máximo 64 campos.',
  'A role goes with 1–100 main Ruzavures; leave it out to go with any.':
    'Um papel combina com 1 a 100 Ruzavures principais; deixe vazio para combinar com qualquer um.',
  'A role names each main Ruzavure once.': 'Um papel indica cada Ruzavure principal uma vez.',
  'A record carries 1–16 Ruzavures.': 'Um registro tem de 1 a 16 Ruzavures.',
  'A record carries each Ruzavure once.': 'Um registro tem cada Ruzavure uma vez.',

  // Views
  'A base has at most {count} views.': 'Uma base tem no máximo {count} visualizações.',
  'Filter ruzavures with eq or neq.': 'Filtre Ruzavures com eq ou neq.',
  'Filter ruzavures by a Ruzavure ID.': 'Filtre Ruzavures pelo ID de um Ruzavure.',
  'Choose a valid field to filter by.': 'Escolha um campo válido para filtrar.',
  'Choose a supported filter operator.': 'Escolha um operador de filtro aceito.',
  'Filter {operator} takes no value.': 'O filtro {operator} não leva valor.',
  'Filter {operator} needs a value.': 'O filtro {operator} precisa de um valor.',
  'Filter text must be at most 500 characters.': 'O texto do filtro tem no máximo 500 caracteres.',
  'Filter numbers must be finite.': 'Os números de um filtro precisam ser finitos.',
  'Choose a valid field to sort by.': 'Escolha um campo válido para ordenar.',
  'Choose ascending or descending sort.': 'Escolha ordem crescente ou decrescente.',
  'Choose a valid column.': 'Escolha uma coluna válida.',
  'Column width must be 60–800px.': 'A largura da coluna precisa ser de 60 a 800 px.',
  'A view summarizes a number field of the base by sum, avg, min or max.':
    'Uma visualização resume um campo de número da base por sum, avg, min ou max.',
  'A view filters by 1–100 Ruzavures; omit it to show all records.':
    'Uma visualização filtra por 1 a 100 Ruzavures; deixe vazio para mostrar todos os registros.',
  'A view names each Ruzavure once.': 'Uma visualização indica cada Ruzavure uma vez.',
  'A view supports at most 16 filters.': 'Uma visualização aceita no máximo 16 filtros.',
  'A view supports at most 3 sort keys.': 'Uma visualização ordena por no máximo 3 campos.',
  'A view sorts by each field at most once.':
    'Uma visualização ordena por cada campo no máximo uma vez.',
  'A view supports at most 64 columns.': 'Uma visualização aceita no máximo 64 colunas.',
  'A view lists each column at most once.':
    'Uma visualização mostra cada coluna no máximo uma vez.',
  'A board groups by a select or checkbox field of the base.':
    'Um quadro agrupa por um campo de seleção ou caixa de seleção da base.',
  'Filter by at most 100 Ruzavures.': 'Filtre por no máximo 100 Ruzavures.',
  'Name each Ruzavure once.': 'Indique cada Ruzavure uma vez.',
  'At most 16 filters per query.': 'No máximo 16 filtros por consulta.',
  'At most 3 sort keys per query.': 'Ordene cada consulta por no máximo 3 campos.',
  'Sort by each field at most once.': 'Ordene por cada campo no máximo uma vez.',
  'Query text must be at most 200 characters.': 'O texto da consulta tem no máximo 200 caracteres.',
  'Invalid pagination cursor.': 'Cursor de paginação inválido.',
  'Ask for 1–200 records.': 'Peça de 1 a 200 registros.',
  'counts is true or false.': 'counts é true ou false.',
  'summarize names a number field.': 'summarize indica um campo de número.',
  'Unsupported Bases command.': 'Comando de Bases não aceito.',
})
