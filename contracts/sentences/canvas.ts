import { sentences } from './list.ts'

/** About canvas pages: their cards and connections, Markdown and Mermaid included. */
export const canvas = sentences({
  'A canvas page lies directly in its Desk.': 'Uma página do canvas fica direto no seu Desk.',
  'This card is already here.': 'Este cartão já está aqui.',
  'This card isn’t on the page any more.': 'Este cartão não está mais na página.',
  'This connection is already here.': 'Esta conexão já está aqui.',
  'This connection isn’t on the page any more.': 'Esta conexão não está mais na página.',
  'A connection joins two cards of this page.': 'Uma conexão liga dois cartões desta página.',
  'A connection supports up to 16 routing points.':
    'Uma conexão aceita até 16 pontos de roteamento.',
  'Choose a supported canvas preset.': 'Escolha um modelo de canvas aceito.',
  'Invalid canvas point.': 'Ponto do canvas inválido.',
  'Invalid canvas card layout.': 'Posição ou tamanho de cartão inválido.',
  'Invalid canvas card presentation.': 'Apresentação de cartão inválida.',
  'Invalid Markdown font size.': 'Tamanho de fonte do Markdown inválido.',
  'Unsupported canvas content target.': 'Destino de conteúdo do canvas não aceito.',
  'Invalid canvas connection port.': 'Ponto de conexão do canvas inválido.',
  'Markdown targets need a text quote (1–8000 characters), context, and valid offsets.':
    'Pontos em Markdown precisam de um trecho citado (1 a 8000 caracteres), contexto e posições válidas.',
  'Invalid Markdown connection target.': 'Ponto de conexão do Markdown inválido.',
  'Invalid Markdown target element.': 'Elemento do Markdown inválido.',
  'Mermaid connection targets require a flowchart or class node id.':
    'Pontos de conexão do Mermaid precisam do id de um nó de fluxograma ou de classe.',
  'A Mermaid card supports at most 200 positioned nodes.':
    'Um cartão Mermaid aceita no máximo 200 nós posicionados.',
  'Mermaid node offsets require finite coordinates (±10000).':
    'Os deslocamentos de nós do Mermaid precisam de coordenadas finitas (±10000).',
  'Mermaid node positions must have unique ids per diagram type.':
    'As posições de nós do Mermaid precisam de ids únicos por tipo de diagrama.',
})
