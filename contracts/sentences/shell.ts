import { sentences } from './list.ts'

/** About what the desktop application itself does: its channels, browser, recordings and updates. */
export const shell = sentences({
  'Untrusted app request.': 'Pedido não confiável ao aplicativo.',
  'Untrusted browser request.': 'Pedido não confiável ao navegador.',
  'Untrusted content request.': 'Pedido de conteúdo não confiável.',
  'Untrusted execution request.': 'Pedido de execução não confiável.',
  'Untrusted execution subscription.': 'Assinatura de execução não confiável.',
  'Untrusted plugin storage request.': 'Pedido não confiável ao armazenamento de plugins.',
  'Untrusted plugin storage subscription.': 'Assinatura não confiável do armazenamento de plugins.',
  'Untrusted project request.': 'Pedido de projeto não confiável.',
  'Untrusted recording request.': 'Pedido de gravação não confiável.',
  'Untrusted source request.': 'Pedido de código não confiável.',
  'Untrusted terminal request.': 'Pedido de terminal não confiável.',
  'Untrusted transcription request.': 'Pedido de transcrição não confiável.',
  'Untrusted update request.': 'Pedido de atualização não confiável.',
  'Choose a folder.': 'Escolha uma pasta.',

  // Web pages in tabs
  'Enter an HTTP or HTTPS URL.': 'Digite um endereço HTTP ou HTTPS.',
  'Enter an HTTP or HTTPS URL without embedded credentials.':
    'Digite um endereço HTTP ou HTTPS sem usuário nem senha.',
  'Invalid browser command.': 'Comando do navegador inválido.',
  'Unsupported browser command.': 'Comando do navegador não aceito.',
  'Invalid browser tab.': 'Aba do navegador inválida.',
  'Unknown browser tab.': 'Aba do navegador desconhecida.',
  'Browser tab already exists.': 'Esta aba do navegador já existe.',
  'Browser tab limit reached.': 'O limite de abas do navegador foi atingido.',
  'Browser tab already exists or the tab limit was reached.':
    'Esta aba do navegador já existe, ou o limite de abas foi atingido.',
  'Stopping cross-origin pages is available in the desktop browser.':
    'Só o aplicativo para computador pode parar páginas de outros sites.',
  'No page to capture.': 'Nenhuma página para capturar.',
  'Browser view is unavailable.': 'O navegador está indisponível nesta visualização.',
  'Browser request failed.': 'O pedido ao navegador falhou.',
  'Invalid browser bounds.': 'Posição ou tamanho do navegador inválido.',
  'Invalid browser scope.': 'Contexto do navegador inválido.',
  'Browser view has been closed.': 'Este navegador foi fechado.',
  'The Zarvo shell cannot be opened in a browser surface.':
    'O próprio Zarvo não pode ser aberto dentro do navegador.',

  // Recording and transcribing
  'Invalid recording channel.': 'Canal de gravação inválido.',
  'No settings page allows {channel} audio on this computer.':
    'Este computador não tem uma página de configurações que permita este áudio ({channel}).',
  'Transcription stopped unexpectedly.': 'A transcrição parou inesperadamente.',
  'Invalid transcriber request.': 'Pedido de transcrição inválido.',
  'Unknown transcriber request.': 'Pedido de transcrição desconhecido.',
  'Invalid recording.': 'Gravação inválida.',
  'Invalid audio channel.': 'Canal de áudio inválido.',
  'Invalid audio frame.': 'Trecho de áudio inválido.',

  // Updates
  'Zarvo is restarting to install an update.':
    'O Zarvo está reiniciando para instalar uma atualização.',
  'Choose the stable or beta channel.': 'Escolha o canal estável ou o beta.',
  'No update is ready to install.': 'Nenhuma atualização está pronta para instalar.',
  'Invalid Local instance.': 'Instância local inválida.',
})
