/** The smallest whole plugin: a command, a view in two places, and a note that it keeps. */
export default {
  id: 'zarvo.selection-inspector',
  name: 'Selection Inspector',
  version: '0.1.0',
  description: 'Example plugin: show the current Desk and keep a private scratch note.',
  apiVersion: 1,
  runtime: 'client',
  main: 'main.js',
  permissions: ['selection:read', 'storage', 'notifications'],
  contributes: {
    commands: [{ id: 'inspect', title: 'Inspect current Desk' }],
    views: [
      { id: 'selection', title: 'Selection Inspector', html: 'view.html', theme: 'zarvo' },
      { id: 'sidebar', title: 'Selection Inspector sidebar', html: 'view.html', theme: 'zarvo' },
    ],
    activities: [
      {
        id: 'inspect',
        title: 'Selection Inspector',
        view: 'sidebar',
        icon: { path: 'M4 4h16v16H4z M9 4v16 M13 8h3 M13 12h3' },
      },
    ],
  },
  l10n: {
    'pt-BR': {
      'Selection Inspector': 'Inspetor de seleção',
      'Example plugin: show the current Desk and keep a private scratch note.':
        'Plugin de exemplo: mostre o Desk atual e guarde uma nota de rascunho privada.',
      'Inspect current Desk': 'Inspecionar o Desk atual',
      'Selection Inspector sidebar': 'Barra lateral do Inspetor de seleção',
    },
  },
}
