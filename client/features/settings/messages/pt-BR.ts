/** The Portuguese texts of the settings' navigation. */
import type { BuiltinSection } from '../builtin.ts'
import type { english, SectionTexts } from './en-US.ts'

/**
 * The keywords need only the Portuguese words, because `builtinSections` adds the English ones
 * behind them. English titles and descriptions are not added, so an English word that should work
 * here has to be among the English keywords. The order of words in a query is free and each is
 * looked for by itself: `lixeira desk` finds `Arquivo e lixeira`, the first word in the title and
 * the second in the keywords. A phrase such as `caixa de entrada` therefore counts as three
 * separate words, not as a unit.
 */
const sections: Record<BuiltinSection, SectionTexts> = {
  account: {
    title: 'Conta',
    description: 'Sua conta Zarvo: foto, nome e sincronização.',
    keywords: 'conta perfil avatar foto imagem nome e-mail sincronização dispositivos entrar sair',
  },
  general: {
    title: 'Geral',
    description: 'O Zarvo neste dispositivo, em resumo.',
    keywords:
      'versão sobre cliente computador navegador celular espaço projeto armazenamento perfil local dispositivo atualização atualizações canal beta lançamento reiniciar',
  },
  appearance: {
    title: 'Aparência',
    description: 'Deixe o Zarvo com a sua cara.',
    keywords: 'cor tema claro escuro fonte texto tamanho paleta idioma língua inglês português',
  },
  notifications: {
    title: 'Notificações',
    description: 'Escolha o que chega até você, e onde.',
    keywords:
      'notificações avisar alertas alerta push celular computador e-mail menção menções resposta respostas atribuição caixa de entrada não lidas som',
  },
  interface: {
    title: 'Interface',
    description: 'Escolha como você se move pelo Zarvo.',
    keywords:
      'barra lateral navegação mostrar ocultar empilhar voltar dentro árvore expandir recolher Desk lista layout painéis terminal acessibilidade leitor de tela',
  },
  'work-archive': {
    title: 'Arquivo e lixeira',
    description: 'Restaure um Desk arquivado ou excluído, ou exclua-o para sempre.',
    keywords:
      'desk trabalho arquivo arquivado desarquivar lixeira excluído excluir apagar restaurar recuperar permanentemente',
  },
  backups: {
    title: 'Backups',
    description: 'Cópias dos dados do Zarvo neste dispositivo. Restaure uma se algo der errado.',
    keywords:
      'backup backups cópia cópias de segurança restaurar recuperar recuperação desfazer dados disco armazenamento atualização',
  },
  shortcuts: {
    title: 'Atalhos de teclado',
    description: 'Mantenha as mãos no teclado.',
    keywords: 'atalhos teclas configurações salvar arquivo localizar buscar escape',
  },
  connections: {
    title: 'Conexões MCP',
    description:
      'Conecte servidores MCP uma vez; todos os agentes de todos os Desks podem usar suas ferramentas.',
    keywords: 'mcp servidor ferramentas oauth entrar integrações agentes',
  },
  vault: {
    title: 'Cofre',
    description:
      'Chaves de API, apps OAuth e acessos que suas conexões usam. Os valores nunca são mostrados de novo.',
    keywords: 'cofre segredos api chave token senha credenciais chaveiro oauth entrar segurança',
  },
  'agent-browser': {
    title: 'Navegador de agentes',
    description:
      'Quais agentes podem usar seus próprios navegadores, como Chrome ou Vivaldi, conectados como você.',
    keywords: 'agente navegador depuração remota permitir permissão entrar retomar revogar web',
  },
  'core-plugins': {
    title: 'Plugins principais',
    description:
      'Recursos que vêm com o Zarvo. Desligue os que você não usa; os dados deles ficam.',
    keywords:
      'plugins principais incluídos ativar desativar ligar desligar agente tarefas calendário links telemetria importar extensões',
  },
  'community-plugins': {
    title: 'Plugins da comunidade',
    description:
      'Plugins que você instala, salvos neste dispositivo para todas as janelas do Zarvo.',
    keywords:
      'plugins comunidade instalar desinstalar explorar ativar desativar atualizar extensões temas pacotes',
  },
  workspace: {
    title: 'Workspace',
    description: 'Membros, teamspaces e acesso.',
    keywords:
      'workspace equipe time teamspace membros convidar colaboradores papéis acesso compartilhar compartilhado organização sincronização',
  },
}

/**
 * Typed by the English object, so a key added there fails to type-check here until it is
 * translated, and a key that English lacks is refused. The functions get their parameter types the
 * same way, which is why none are written out. The type sees only strings: a text left in English
 * would pass unnoticed. The keys under `groups` must stay as they are, since the built-in sections
 * look their labels up by them.
 */
export const portuguese: typeof english = {
  sections,
  groups: { options: 'Opções', extensions: 'Extensões', workspace: 'Workspace' },
  plugin: {
    // Shown for a page without a description, and searched like one: a plugin called Notes gives
    // `Configurações de Notes.`, so `configurações` finds that page too.
    description: (plugin) => `Configurações de ${plugin}.`,
    // Comes out the same as in English, so a plugin's heading stays put when the language changes.
    group: (plugin) => `Plugins > ${plugin}`,
    // Also equal to the English words. `pluginSections` adds no English keywords as
    // `builtinSections` does, so whatever should find a plugin's page in Portuguese, beyond its
    // title and description, has to be in this string.
    keywords: (plugin) => `${plugin} plugin`,
  },
  scopes: {
    label: 'Escopo das configurações',
    personal: 'Pessoal',
    device: 'Este dispositivo',
    workspace: 'Workspace',
    noWorkspace: 'Nenhum workspace ainda',
  },
  search: {
    label: 'Buscar nas configurações',
    placeholder: 'Buscar configurações…',
    // Both values arrive as finished text and are only put in place: `2` and `Pessoal` give `2 em
    // Pessoal`.
    elsewhere: (count, scope) => `${count} em ${scope}`,
  },
  navigation: {
    personal: 'Categorias de configurações pessoais',
    workspace: 'Categorias de configurações do workspace',
  },
  noMatch: {
    personal: 'Nenhuma configuração pessoal corresponde.',
    workspace: 'Nenhuma configuração do workspace corresponde.',
  },
}
