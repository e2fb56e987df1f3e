import { sentences } from './list.ts'

/** About plugins: what they declare, and the records and values that they keep. */
export const plugins = sentences({
  'Invalid plugin view reference.': 'Referência inválida a uma visualização de plugin.',
  'The plugin that this record belongs to isn’t installed.':
    'O plugin a que este registro pertence não está instalado.',
  'A record’s parent is its Desk or another record of its type.':
    'Um registro fica no seu Desk ou em outro registro do mesmo tipo.',
  'Choose a plugin record kind.': 'Escolha um tipo de registro de plugin.',
  'Choose one to 4 plugin record kinds.': 'Escolha de um a 4 tipos de registro de plugin.',
  'Plugin cards require valid plugin/renderer IDs and a project-relative file inside their root.':
    'Cartões de plugin precisam de IDs válidos de plugin e de exibição, e de um arquivo do projeto dentro da raiz deles.',
  'Invalid plugin storage request.': 'Pedido de armazenamento de plugin inválido.',
  'Invalid installed plugin record.': 'Registro de plugin instalado inválido.',
  'This plugin keeps too much already.': 'Este plugin já guarda dados demais.',
  'The installed plugins take too much space. Remove one to install this.':
    'Os plugins instalados ocupam espaço demais. Remova um para instalar este.',
  'Plugin message or value exceeds its size limit.':
    'A mensagem ou o valor do plugin passa do tamanho permitido.',
  'Plugin storage is unavailable: {reason}. Plugins need the local Zarvo service to read or save their state.':
    'O armazenamento de plugins está indisponível: {reason}. Os plugins precisam do serviço local do Zarvo para ler ou salvar seu estado.',
  'the local bridge is unreachable': 'não foi possível acessar a ponte local',

  // Starting and stopping them
  'Plugin manager closed.': 'O gerenciador de plugins foi fechado.',
  'Plugin activation cancelled.': 'A ativação do plugin foi cancelada.',
  'Plugin activation failed.': 'A ativação do plugin falhou.',
  'Plugin runtime has been revoked.': 'A execução do plugin foi encerrada.',
  'Theme-only plugins have no runtime.': 'Plugins só de temas não têm nada para executar.',
  'Unsupported plugin API request.': 'Pedido não aceito na API de plugins.',

  // The values that a plugin's schema describes
  'This record': 'Este registro',
  'An entry of {name}': 'Um item de {name}',
  '{name} is one of: {choices}.': '{name} precisa ser um destes: {choices}.',
  '{name} is either true or false.': '{name} precisa ser true ou false.',
  '{name} has no value.': '{name} não leva valor.',
  '{name} needs named values.': '{name} precisa de valores com nome.',
  '{name} needs “{key}”.': '{name} precisa de “{key}”.',
  '{name} has no “{key}”.': '{name} não tem “{key}”.',
  '{name} needs a list.': '{name} precisa de uma lista.',
  '{name} holds {range} entries.': '{name} precisa ter {range} itens.',
  '{name} needs a text.': '{name} precisa de um texto.',
  '{name} needs {range} characters.': '{name} precisa ter {range} caracteres.',
  '{name} needs a valid {format}.': '{name} precisa de um valor no formato {format}.',
  '{name} needs a number.': '{name} precisa de um número.',
  '{name} needs a whole number.': '{name} precisa de um número inteiro.',
  '{name} is {range}.': '{name} precisa ser {range}.',
  'at least {count}': 'no mínimo {count}',
  'at most {count}': 'no máximo {count}',

  // The schemas
  'The root schema must be an object.': 'O esquema principal precisa ser um objeto.',
  'Schemas are objects with bounded depth and size.':
    'Esquemas são objetos com profundidade e tamanho limitados.',
  'Array schemas declare items.': 'Esquemas de listas declaram items.',
  'Required properties must be declared.': 'Propriedades obrigatórias precisam ser declaradas.',
  'additionalProperties must be true or false.': 'additionalProperties precisa ser true ou false.',
  'Each schema declares a supported type.': 'Cada esquema declara um tipo aceito.',
  'Unsupported schema keyword "{keyword}" for type {type}.':
    'Palavra-chave "{keyword}" não aceita em um esquema do tipo {type}.',
  'Schema {key} must be short text.': 'O {key} de um esquema precisa ser um texto curto.',
  'Schema {key} must be a non-negative integer.':
    'O {key} de um esquema precisa ser um número inteiro não negativo.',
  'Schema {key} must be a number.': 'O {key} de um esquema precisa ser um número.',
  'Schema enums list up to 64 scalar values.':
    'Os enums de um esquema listam até 64 valores simples.',
  'Unsupported string format.': 'Formato de texto não aceito.',
  'Object schemas declare up to 64 named properties.':
    'Esquemas de objetos declaram até 64 propriedades com nome.',
})
