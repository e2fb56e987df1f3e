import { sentences } from './list.ts'

/** About the person's other devices and servers, their keys, and what they ask over channels. */
export const devices = sentences({
  'The environment closed the channel.': 'O ambiente fechou o canal.',
  "The environment's admission does not match its code.":
    'A admissão do ambiente não corresponde ao código.',
  'This device has no key.': 'Este dispositivo não tem chave.',
  'This server needs a newer Zarvo on this device.':
    'Este servidor precisa de um Zarvo mais novo neste dispositivo.',
  'This server needs an update.': 'Este servidor precisa de uma atualização.',
  'Start terminals on the computer.': 'Inicie terminais no computador.',
  'End terminals on the computer.': 'Encerre terminais no computador.',
  'The answer is too large.': 'A resposta é grande demais.',
  'This answer is not kept any more.': 'Esta resposta não está mais guardada.',
  'This is too large.': 'Isto é grande demais.',
  'This request came too late.': 'Este pedido chegou tarde demais.',
  'This server does not offer that.': 'Este servidor não oferece isso.',
  'This can only be followed.': 'Isto só pode ser acompanhado.',
  'This computer is not connected to your account yet. Try again soon.':
    'Este computador ainda não está conectado à sua conta. Tente de novo em breve.',
  'This request is not waiting any more.': 'Este pedido não está mais à espera.',
  'This computer is not in your keyring yet.': 'Este computador ainda não está no seu chaveiro.',
  'This window was removed from your devices.': 'Esta janela foi removida dos seus dispositivos.',
  'This is no key of a window.': 'Esta não é a chave de uma janela.',
  'This pairing code was used already.': 'Este código de pareamento já foi usado.',
  'This device was removed from your devices.':
    'Este dispositivo foi removido dos seus dispositivos.',
  'These keys do not lead to this computer.': 'Estas chaves não levam a este computador.',
  'This terminal is gone.': 'Este terminal não existe mais.',
  'This device does not show the terminal.': 'Este dispositivo não mostra o terminal.',
  'Another window of this device shows the terminal now.':
    'Outra janela deste dispositivo mostra o terminal agora.',
  'This server reads its own content.': 'Este servidor lê seu próprio conteúdo.',
  'This terminal was removed.': 'Este terminal foi removido.',
  'This is no enrollment of a computer.': 'Isto não registra um computador.',
  'This computer could not prove its key. Check its clock.':
    'Este computador não conseguiu provar sua chave. Verifique o relógio.',
  'Another computer uses this server identity.':
    'Outro computador usa esta identidade de servidor.',
  'This computer was removed from your servers.':
    'Este computador foi removido dos seus servidores.',
  'Your servers can’t be reached right now.': 'Não é possível acessar seus servidores agora.',
  'This names no key.': 'Isto não indica nenhuma chave.',
  'This request has no name.': 'Este pedido não tem nome.',
  'This is no public key.': 'Isto não é uma chave pública.',
  'This is none of your servers.': 'Este não é um dos seus servidores.',
  'This is the record of another key.': 'Este é o registro de outra chave.',
  'This key is not among your paired devices.':
    'Esta chave não está entre seus dispositivos pareados.',
  'This is no record of a key.': 'Isto não é o registro de uma chave.',
  'This computer has to enroll again.': 'Este computador precisa se registrar de novo.',
  'Only the relay reports this.': 'Só o relay informa isso.',
})
