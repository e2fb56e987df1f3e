import { sentences } from './list.ts'

/** About the local service, its host and the way to them. */
export const service = sentences({
  'The local Zarvo service ran into a problem. Try again; if it stays, restart Zarvo.':
    'O serviço local do Zarvo teve um problema. Tente de novo; se continuar, reinicie o Zarvo.',
  'The local Zarvo service did not start. Try again; if it stays, restart the computer.':
    'O serviço local do Zarvo não iniciou. Tente de novo; se continuar, reinicie o computador.',
  'The local Zarvo service does not answer.': 'O serviço local do Zarvo não responde.',
  '{reason} The log is in {folder}.': '{reason} O registro está em {folder}.',
  'Zarvo cannot use “{path}” as its folder.': 'O Zarvo não consegue usar “{path}” como pasta.',
  'The disk is full. Make some room on it.': 'O disco está cheio. Libere espaço nele.',
  'Zarvo may not write in its own folder.':
    'O Zarvo não tem permissão para gravar na própria pasta.',
  'A file of Zarvo is damaged and can’t be read. Zarvo keeps it as it is.':
    'Um arquivo do Zarvo está danificado e não pode ser lido. O Zarvo o mantém como está.',
  'A file of Zarvo is missing. Put it back in its place, and Zarvo opens it.':
    'Falta um arquivo do Zarvo. Coloque-o de volta no lugar, e o Zarvo o abre.',
  'Your content is still being made ready on this device.':
    'Seu conteúdo ainda está sendo preparado neste dispositivo.',
  'The request could not be read.': 'Não foi possível ler o pedido.',
  'The request is too large or could not be read.':
    'O pedido é grande demais ou não pôde ser lido.',
  'This version of the local Zarvo service does not offer that.':
    'Esta versão do serviço local do Zarvo não oferece isso.',
  'This version of the local Zarvo service opens no folders or terminals.':
    'Esta versão do serviço local do Zarvo não abre pastas nem terminais.',
  'This version of the local Zarvo service cannot restore backups.':
    'Esta versão do serviço local do Zarvo não restaura backups.',
  'Choose a command: {commands}.': 'Escolha um comando: {commands}.',

  // Execution on this device
  'What runs on this computer has changed. Review it again before stopping it.':
    'O que está em execução neste computador mudou. Confira de novo antes de encerrar.',
  'Execution on this device is ready.': 'A execução neste dispositivo está pronta.',
  'Execution on this device is stopped.': 'A execução neste dispositivo está parada.',
  'Execution on this device does not answer.': 'A execução neste dispositivo não responde.',
  'An update of execution on this device waits for a restart.':
    'Uma atualização da execução neste dispositivo espera por um reinício.',
  'Local execution update ready. Restart and reconnect to continue. Restarting stops daemon-owned terminals and agents across all Desks.':
    'A atualização da execução local está pronta. Reinicie e reconecte para continuar. Reiniciar encerra os terminais e agentes que ela mantém em todos os Desks.',
  'Local execution was replaced by another instance. Reconnect explicitly.':
    'A execução local foi substituída por outra instância. Reconecte-se.',
  'Local execution is not connected.': 'A execução local não está conectada.',
  'This execution context was released. Reconnect explicitly.':
    'Este contexto de execução foi liberado. Reconecte-se.',
  'There is no pending workspace update. Reconnect to the project.':
    'Não há atualização pendente. Reconecte-se ao projeto.',
  'Invalid backup store.': 'Repositório de backup inválido.',
  'Invalid backup command.': 'Comando de backup inválido.',
  'The server answered the update review in another format.':
    'O servidor respondeu à revisão da atualização em outro formato.',
  'The server answered the update in another format.':
    'O servidor respondeu à atualização em outro formato.',

  // Opened folders
  'Folder session changed or is missing. Reconnect to the folder before retrying; your pending edits have not been saved.':
    'A sessão da pasta mudou ou não existe mais. Reconecte-se à pasta antes de tentar de novo; suas edições pendentes não foram salvas.',
  'Source operation failed.': 'A operação no código falhou.',
  'Workspace is closed.': 'O espaço de trabalho está fechado.',
  'Connect an authorized folder before using source tools.':
    'Conecte uma pasta autorizada antes de usar as ferramentas de código.',
  'Enter a local project folder path.': 'Informe o caminho de uma pasta de projeto local.',

  // The way to the host
  'Host attachment timed out.': 'A conexão com o host local demorou demais.',
  'Local host disconnected. Reopen the project to reconnect.':
    'O host local se desconectou. Reabra o projeto para reconectar.',
  'Local host disconnected. Reconnecting to the workspace…':
    'O host local se desconectou. Reconectando ao espaço de trabalho…',
  'Invalid host workspace transition.': 'Mudança de espaço de trabalho inválida no host.',
  'Local host returned 403: it rejected this client’s credential.':
    'O host local respondeu 403: ele recusou a credencial deste cliente.',
  'Local host returned {status}. Reconnect to the project.':
    'O host local respondeu {status}. Reconecte-se ao projeto.',
  'Local host did not respond in time.': 'O host local não respondeu a tempo.',
  'Could not connect to the local host.': 'Não foi possível conectar ao host local.',
  'Could not attach to the local host. Reconnect to the project.':
    'Não foi possível se ligar ao host local. Reconecte-se ao projeto.',
  'Too late.': 'Tarde demais.',
  'Host event exceeded the stream limit.': 'Um evento do host passou do tamanho permitido.',
  'This client is not connected any more.': 'Este cliente não está mais conectado.',
  '{command} request is too large.': 'O pedido é grande demais ({command}).',
  '{command} acknowledgement timed out. Retry the retained operation.':
    'O serviço local não confirmou a tempo ({command}). Tente de novo a operação guardada.',
  '{command} service exited before acknowledgement. Retry the retained operation.':
    'O serviço local terminou antes de confirmar ({command}). Tente de novo a operação guardada.',
  'client-plugins': 'plugins',
  content: 'conteúdo',
  execution: 'execução',
  'Content response is too large.': 'A resposta com o conteúdo é grande demais.',

  // The vault
  'Invalid vault command.': 'Comando de cofre inválido.',
  'A vault item has a name of 1 to 80 characters.':
    'Um item do cofre tem um nome de 1 a 80 caracteres.',
  'Enter what the vault is to keep.': 'Informe o que o cofre deve guardar.',
  'This item is not in the vault any more.': 'Este item não está mais no cofre.',
  'This item keeps another kind of value.': 'Este item guarda outro tipo de valor.',
  'Sign out to remove what your account uses on this device.':
    'Saia da conta para remover o que ela usa neste dispositivo.',
  'This key cannot be lent to another program.':
    'Esta chave não pode ser emprestada a outro programa.',

  // Programs
  '“{name}” is not the name of a program.': '“{name}” não é o nome de um programa.',
  '“{name}” is not installed on this computer.': '“{name}” não está instalado neste computador.',
  'Invalid plugin process request.': 'Pedido de programa de plugin inválido.',
  'These plugin programs are open already.': 'Estes programas de plugin já estão abertos.',
  'The programs of this plugin have ended. Reload the plugin.':
    'Os programas deste plugin terminaram. Recarregue o plugin.',
  'This plugin does not say that it runs “{name}”.':
    'Este plugin não declara que executa “{name}”.',
  'A plugin runs at most {count} programs. Stop one first.':
    'Um plugin executa no máximo {count} programas. Pare um antes.',
  'This program was stopped.': 'Este programa foi parado.',
  'This program takes no more input.': 'Este programa não recebe mais dados.',
  'This program does not read its input.': 'Este programa não lê os dados que recebe.',

  // Terminals
  'Invalid terminal subscription.': 'Assinatura de terminal inválida.',
  'Duplicate terminal subscription.': 'Assinatura de terminal repetida.',
  'Invalid terminal request.': 'Pedido de terminal inválido.',
  'There is a terminal of this id already.': 'Já existe um terminal com este ID.',
  'At most {count} terminals can be open. Close one before you open another.':
    'No máximo {count} terminais podem ficar abertos. Feche um antes de abrir outro.',
  'There is no shell “{profile}” on this computer.': 'Não há o shell “{profile}” neste computador.',
  'The folder “{folder}” is not there any more.': 'A pasta “{folder}” não existe mais.',
  'This version of the local Zarvo service runs no agents.':
    'Esta versão do serviço local do Zarvo não executa agentes.',
  'The program in this terminal has ended.': 'O programa deste terminal terminou.',
  'The program in this terminal does not read what is typed.':
    'O programa deste terminal não lê o que é digitado.',
  'This view does not follow the terminal any more.':
    'Esta visualização não acompanha mais o terminal.',
  'This view does not control the terminal any more.':
    'Esta visualização não controla mais o terminal.',
  'The terminal was closed before it was connected.':
    'O terminal foi fechado antes de se conectar.',
  'The local bridge does not know this page.': 'A ponte local não conhece esta página.',
  'Some changes on this device are not in Zarvo’s cloud yet.':
    'Algumas alterações deste dispositivo ainda não estão na nuvem do Zarvo.',
  'A copy of the changes could not be kept, so nothing was erased.':
    'Não foi possível guardar uma cópia das alterações, então nada foi apagado.',
  'Choose what becomes of the content on this computer.':
    'Escolha o que fazer com o conteúdo deste computador.',
})
