import { sentences } from './list.ts'

/** About accounts, their devices and the cloud. */
export const cloud = sentences({
  'Sign in to Zarvo first.': 'Entre no Zarvo antes.',
  'Sign in to Zarvo again.': 'Entre no Zarvo de novo.',
  'Sign up in Zarvo on this computer.': 'Crie sua conta no Zarvo deste computador.',
  'Zarvo’s cloud could not be reached. Check your connection, then try again.':
    'Não foi possível acessar a nuvem do Zarvo. Verifique sua conexão e tente de novo.',
  'Zarvo could not do that right now. Try again later.':
    'O Zarvo não conseguiu fazer isso agora. Tente de novo mais tarde.',
  'Zarvo’s cloud ran into a problem. Try again later.':
    'A nuvem do Zarvo teve um problema. Tente de novo mais tarde.',
  'Zarvo’s cloud does not answer that.': 'A nuvem do Zarvo não responde a isso.',
  'This cloud does not answer that.': 'Esta nuvem não responde a isso.',
  'There is nothing here.': 'Não há nada aqui.',
  'The request is no JSON.': 'O pedido não está em JSON.',
  'Invalid account command.': 'Comando de conta inválido.',
  'A profile picture is a WebP or JPEG image of at most 64 KiB.':
    'Uma foto de perfil é uma imagem WebP ou JPEG de no máximo 64 KiB.',
  'This device was removed from your account.': 'Este dispositivo foi removido da sua conta.',
  'This device does not belong to your account.': 'Este dispositivo não é da sua conta.',
  'Only the name of a device can be changed.': 'Só o nome de um dispositivo pode ser alterado.',
  'Too many links were read. Wait a minute and try again.':
    'Links demais foram lidos. Espere um minuto e tente de novo.',
  'The page cannot be read now.': 'Não foi possível ler a página agora.',
  'Invalid sync request.': 'Pedido de sincronização inválido.',
  'This is too large to be sent.': 'Isto é grande demais para ser enviado.',
  'These bytes were damaged on their way.': 'Estes dados foram danificados no caminho.',
  'The cloud doesn’t have this file yet.': 'A nuvem ainda não tem este arquivo.',
})
