/** The texts of the Settings dialog and of the pages that it draws itself. */
import { defineMessages } from '@zarvo/ui/messages'

/**
 * Both languages hold the same tree of keys, down to nested, beside and stacked under placements,
 * so a page reads one path whatever the language; add, rename or remove a key in both. The terms
 * quoted in noMatch.hint are words from the titles of the same language: “theme” stands in “Color
 * theme”, “tema” in “Tema de cores”. Change such a title and the hint may suggest a search that
 * finds nothing. Desk and Layouts keep their English names in Portuguese. The shortcuts group has
 * a closeAbout without a label beside it; the nearest wording is the close text at the top level.
 */
export const settingsDialogMessages = defineMessages({
  'en-US': {
    title: 'Settings',
    navigation: 'Settings navigation',
    close: 'Close settings',
    closeHint: 'Close settings (Esc)',
    preferences: 'Preferences',
    noMatch: {
      title: 'No matching settings',
      hint: 'Try a category or a term like “theme” or “sidebar”.',
      clear: 'Clear search',
    },
    general: {
      about: 'A workspace for product, code, and the work in between.',
      // A function, because the number belongs inside the sentence and each language may place it
      // differently: '2.3.0' gives “Version 2.3.0”. The argument goes in as it is, so a leading
      // “v” would show as “Version v2.3.0”, and an empty one would leave the word with a space
      // after it. Whoever shows this text has to call it; every other entry of the tree is a plain
      // string or a group of them.
      version: (version: string) => `Version ${version}`,
      client: 'Client',
      clientAbout: 'The interface running on this device.',
      desktop: 'Desktop',
      browser: 'Browser',
      desk: 'Desk',
      noDesk: 'No Desk selected',
      deskAbout: 'Only me · Content saved on this device.',
      preferences: 'Preferences on this device',
      preferencesAbout:
        'Appearance and interface preferences are saved in this device’s client profile, independently of your project files.',
      yours: 'Make it yours',
      appearanceAbout: 'Choose a color theme, a comfortable text size and your language.',
      customize: 'Customize',
      plugins: 'Plugins',
      pluginsAbout: 'Turn Zarvo’s features on and off, and install more.',
      managePlugins: 'Manage plugins',
    },
    appearance: {
      theme: 'Color theme',
      themeAbout: 'Apply a palette to Zarvo, editors, terminals, and supported plugin views.',
      moreThemes: 'More themes',
      moreThemesAbout:
        'Install and enable a theme plugin from Community plugins to add its palettes to the picker.',
      browse: 'Browse plugins',
    },
    interface: {
      sidebar: 'Show workspace sidebar',
      sidebarAbout:
        'Keep navigation visible beside your work. You can also toggle it from the sidebar button in the header.',
      deskSidebar: 'Desk sidebar',
      deskSidebarAbout:
        'Where a Desk’s sections show: inside the Desks list, under the Desk, which expands and collapses; beside the list; or in its place, where Back returns to the list.',
      placements: {
        nested: 'Inside the Desks list',
        beside: 'Beside the Desks list',
        stacked: 'In place of the Desks list',
      },
      screenReader: 'Terminal screen reader',
      screenReaderAbout:
        'Expose terminal output to assistive technology. Applies immediately to open terminals.',
      layouts: 'Panel layouts',
      layoutsAbout:
        'Drag workspace tabs to arrange panels. Open Layouts in the workspace toolbar to manage saved arrangements.',
    },
    shortcuts: {
      open: 'Open settings',
      openAbout: 'Anywhere in the Zarvo interface.',
      save: 'Save file',
      saveAbout: 'While a code editor is focused.',
      find: 'Find in file',
      findAbout: 'Search within the focused code editor.',
      leave: 'Leave an editor or a terminal',
      leaveAbout: 'Goes to its tab. Enter goes back.',
      closeAbout: 'Close an open menu first, then the dialog.',
    },
  },
  'pt-BR': {
    title: 'Configurações',
    navigation: 'Navegação das configurações',
    close: 'Fechar configurações',
    closeHint: 'Fechar configurações (Esc)',
    preferences: 'Preferências',
    noMatch: {
      title: 'Nenhuma configuração corresponde',
      hint: 'Tente uma categoria ou um termo como “tema” ou “barra lateral”.',
      clear: 'Limpar busca',
    },
    general: {
      about: 'Um espaço de trabalho para produto, código e tudo o que há entre eles.',
      // Takes the same single argument as its English counterpart, since a page calls either
      // without knowing which language it has: '2.3.0' gives “Versão 2.3.0”. A parameter added to
      // one of the two has to be added to the other. Texts with a changing part belong in such
      // functions rather than being joined on the page, where the order of words would be fixed
      // for both languages.
      version: (version: string) => `Versão ${version}`,
      client: 'Cliente',
      clientAbout: 'A interface em uso neste dispositivo.',
      desktop: 'Computador',
      browser: 'Navegador',
      desk: 'Desk',
      noDesk: 'Nenhum Desk selecionado',
      deskAbout: 'Só eu · Conteúdo salvo neste dispositivo.',
      preferences: 'Preferências neste dispositivo',
      preferencesAbout:
        'As preferências de aparência e interface ficam no perfil deste dispositivo, à parte dos arquivos dos seus projetos.',
      yours: 'Deixe do seu jeito',
      appearanceAbout: 'Escolha um tema de cores, um tamanho de texto confortável e seu idioma.',
      customize: 'Personalizar',
      plugins: 'Plugins',
      pluginsAbout: 'Ative e desative recursos do Zarvo, e instale outros.',
      managePlugins: 'Gerenciar plugins',
    },
    appearance: {
      theme: 'Tema de cores',
      themeAbout:
        'Aplica uma paleta ao Zarvo, aos editores, aos terminais e às visualizações de plugins que a aceitam.',
      moreThemes: 'Mais temas',
      moreThemesAbout:
        'Instale e ative um plugin de temas em Plugins da comunidade para acrescentar as paletas dele à lista.',
      browse: 'Explorar plugins',
    },
    interface: {
      sidebar: 'Mostrar a barra lateral',
      sidebarAbout:
        'Mantenha a navegação visível ao lado do seu trabalho. O botão da barra lateral no cabeçalho faz o mesmo.',
      deskSidebar: 'Barra lateral do Desk',
      deskSidebarAbout:
        'Onde aparecem as seções de um Desk: dentro da lista de Desks, sob o Desk, que se expande e recolhe; ao lado da lista; ou no lugar dela, e Voltar retorna à lista.',
      placements: {
        nested: 'Dentro da lista de Desks',
        beside: 'Ao lado da lista de Desks',
        stacked: 'No lugar da lista de Desks',
      },
      screenReader: 'Leitor de tela no terminal',
      screenReaderAbout:
        'Oferece o que os terminais mostram às tecnologias assistivas. Vale na hora para os terminais abertos.',
      layouts: 'Disposição dos painéis',
      layoutsAbout:
        'Arraste as abas para organizar os painéis. Abra Layouts na barra de ferramentas para gerenciar as disposições salvas.',
    },
    shortcuts: {
      open: 'Abrir configurações',
      openAbout: 'Em qualquer lugar da interface do Zarvo.',
      save: 'Salvar arquivo',
      saveAbout: 'Com o foco em um editor de código.',
      find: 'Buscar no arquivo',
      findAbout: 'Busca dentro do editor de código em foco.',
      leave: 'Sair de um editor ou terminal',
      leaveAbout: 'Vai para a aba dele. Enter volta.',
      closeAbout: 'Fecha primeiro um menu aberto, depois a janela.',
    },
  },
})
