import { sentences } from './list.ts'

/** What the window's own layers say to whoever called them, far from any catalog. */
export const page = sentences({
  'This can’t be opened in a tab.': 'Isto não pode ser aberto em uma aba.',
  'Zarvo cloud does not take {method} requests.': 'A nuvem do Zarvo não aceita pedidos {method}.',
  'Zarvo cloud is unreachable.': 'Não foi possível acessar a nuvem do Zarvo.',
  'Content service returned {status}. Retry the retained operation.':
    'O serviço de conteúdo respondeu {status}. Tente de novo a operação guardada.',
  'Execution endpoint returned {status}.': 'A execução local respondeu {status}.',
  'Event exceeded stream limit.': 'Um evento passou do tamanho permitido.',
  'The local bridge rejected this page’s credential. Reload the page from the bridge.':
    'A ponte local recusou a credencial desta página. Recarregue a página a partir da ponte.',
  'The local bridge did not answer in time.': 'A ponte local não respondeu a tempo.',
  'The local bridge is unreachable from this browser.':
    'Este navegador não consegue acessar a ponte local.',
  'Zarvo did not answer in time.': 'O Zarvo não respondeu a tempo.',
  'Zarvo cannot be reached from this page. It may have been closed in the terminal.':
    'Esta página não consegue acessar o Zarvo. Ele pode ter sido fechado no terminal.',
  'Zarvo was updated while this window was open. Restart it to go on.':
    'O Zarvo foi atualizado enquanto esta janela estava aberta. Reinicie-o para continuar.',
  'Zarvo was closed or started anew. Open the link that it shows in the terminal.':
    'O Zarvo foi fechado ou iniciado de novo. Abra o link que ele mostra no terminal.',
  'This page has no local bridge. Open Zarvo through an authorized local bridge to use Local.':
    'Esta página não tem uma ponte local. Abra o Zarvo por uma ponte local autorizada para usar Local.',
  'Local source bridge returned {status}. Reload the editor.':
    'A ponte de código local respondeu {status}. Recarregue o editor.',
  'Invalid workspace session. Restart the host and reconnect.':
    'Sessão de espaço de trabalho inválida. Reinicie o host e reconecte.',
  'Open the project before using workspace services.':
    'Abra o projeto antes de usar os serviços dele.',
  'Unknown command.': 'Comando desconhecido.',
  'This belongs into the main window.': 'Isto só funciona na janela principal.',

  // What is kept in this window until it is saved
  'Draft storage failed. Keep this window open.':
    'O armazenamento de rascunhos falhou. Mantenha esta janela aberta.',
  'A retained operation ID cannot be reused for different content.':
    'O ID de uma operação guardada não pode ser usado para outro conteúdo.',
  'Content acknowledgement does not match the retained operation.':
    'A confirmação não corresponde à operação guardada.',
  'Draft storage': 'Armazenamento de rascunhos',
  '{storage} migrations are out of order.': '{storage}: as migrações estão fora de ordem.',
  'Close other Zarvo windows so {storage} can be upgraded.':
    'Feche as outras janelas do Zarvo para atualizar isto: {storage}.',
  'Upgrading {storage} failed: {reason}. Its records are kept unchanged.':
    'Não foi possível atualizar isto: {storage}. {reason}. Os registros continuam como estavam.',
  '{storage} predates its first supported format. Zarvo keeps it unchanged.':
    '{storage}: o formato é antigo demais. O Zarvo mantém tudo como está.',
  '{storage} was saved by a newer Zarvo. Update Zarvo to recover it; it is kept unchanged.':
    '{storage}: foi salvo por uma versão mais nova do Zarvo. Atualize o Zarvo para recuperar; tudo continua como está.',
  '{storage} could not be opened.': '{storage}: não foi possível abrir.',

  // Terminals
  'Terminal input buffer is full. Remaining input was discarded.':
    'A entrada do terminal está cheia. O restante foi descartado.',
  'Workspace changed. Reconnect to its terminals.':
    'O espaço de trabalho mudou. Reconecte-se aos terminais dele.',
  'Terminal connection timed out.': 'A conexão com o terminal demorou demais.',
  'Terminal connection closed.': 'A conexão com o terminal foi encerrada.',
  'Terminal disconnected. Reconnect to its runtime.':
    'O terminal se desconectou. Reconecte-se ao ambiente dele.',
  'Terminal connection buffer exceeded its limit.':
    'A conexão com o terminal passou do tamanho permitido.',
  'Terminal request timed out.': 'O pedido ao terminal demorou demais.',
  'Could not connect to the terminal socket.': 'Não foi possível conectar ao terminal.',
  'The terminal socket closed.': 'A conexão com o terminal se fechou.',
  'Invalid terminal frame.': 'Mensagem de terminal inválida.',
  'Terminal subscription disconnected.': 'A assinatura do terminal foi desconectada.',
  'No terminals could be read.': 'Não foi possível ler nenhum terminal.',
  'Saving binding…': 'Salvando vínculo…',
  'Terminal output gap. Resynchronizing…': 'Falta parte da saída do terminal. Sincronizando…',

  // Files and links
  'This window cannot draw pictures.': 'Esta janela não consegue desenhar imagens.',
  'Not a picture': 'Não é uma imagem',
  'File icon unavailable.': 'O ícone do arquivo não está disponível.',
  'Only a picture can be copied.': 'Só é possível copiar uma imagem.',
  'This file is not on this device.': 'Este arquivo não está neste dispositivo.',
  'Save to Desk is unavailable here.': 'Não é possível salvar em um Desk aqui.',
  'Downloaded content does not match the requested file version.':
    'O conteúdo baixado não corresponde à versão pedida do arquivo.',
  'Nothing was exported.': 'Nada foi exportado.',
})
