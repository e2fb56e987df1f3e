/** The Brazilian Portuguese texts of the client's shared components. */
import type { english } from './en-US.ts'

/**
 * The `typeof english` annotation ties these texts to the English ones: a key missing here, an
 * extra key, or a function whose parameters do not fit fails type checking.
 */
export const portuguese: typeof english = {
  connectionPicker: {
    title: (service) => `Escolha uma conexão do ${service}`,
    confirm: 'Usar conexão',
    work: {
      // The spaces at both edges belong to the text. It is a fragment of a longer sentence, as is
      // `end`, and trimming either would run it into its neighbour.
      middle: (service) => ` pergunta qual conexão do ${service} `,
      end: ' usa. Todos os plugins deste Desk vão usá-la.',
    },
    // This begins with a space for the same reason, but it finishes the sentence by itself.
    personal: (service) =>
      ` pergunta qual conexão do ${service} usar fora dos Desks, por exemplo na barra principal. Todos os plugins vão usá-la ali; cada Desk mantém a própria escolha.`,
    connections: (service) => `Conexões do ${service}`,
    status: {
      'needs-sign-in': 'Precisa de login',
      error: 'Indisponível',
      connecting: 'Conectando',
    },
  },
  availability: {
    available: 'disponível',
    disconnected: 'desconectado',
    unavailable: 'indisponível',
  },
  runtime: {
    title: 'Instância em execução',
    hierarchy: 'Hierarquia do DOM',
    size: (width, height) => `${width} × ${height} px`,
    place: (x, y) => `em ${x}, ${y}`,
    refresh: 'Atualizar inspeção',
    components: 'Componentes responsáveis',
    noComponents: 'Não se sabe a que componentes este elemento pertence.',
    usedAt: 'Usado em',
    edit: (name) => `Editar no código onde ${name} é usado`,
    props: 'Props · instantâneo da execução',
    styles: 'Estilos calculados · somente leitura',
    url: 'URL da execução',
  },
  sections: {
    // The count is inserted as it comes: 2 gives "Mostrar mais 2".
    more: (count) => `Mostrar mais ${count}`,
    less: 'Mostrar menos',
    showEmpty: 'Mostrar seções vazias',
    hideEmpty: 'Ocultar seções vazias',
  },
}
