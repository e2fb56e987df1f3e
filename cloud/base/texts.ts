/** What the cloud itself says to people, in its mails and on its few pages. */

import { defineMessages } from '@zarvo/basics/catalog'
import { DEFAULT_LOCALE, isSupportedLocale, type Locale } from '@zarvo/basics/locale'

/**
 * Both languages carry the same keys, so a text added to one needs its counterpart in the other.
 * Entries that need a value are functions; the English ones declare its type, and the Portuguese
 * ones take it from the context.
 */
export const textsIn = defineMessages({
  'en-US': {
    confirmSubject: 'Confirm your email for Zarvo',
    // The 24 hours are only words here. The expiry itself is kept with the link, in expiresAt, so
    // the two have to be changed together, and in both languages.
    confirmMail: (link: string) =>
      `Open this link to confirm your address. It works for 24 hours:\n\n${link}\n\n` +
      'If you did not create a Zarvo account, you can ignore this mail.',
    passwordSubject: 'Set a new Zarvo password',
    // The blank lines put the link on a line of its own, so that no full stop or word next to it
    // is taken for part of the address.
    passwordMail: (link: string) =>
      `Open this link to set a new password. It works once, within an hour:\n\n${link}\n\n` +
      'If you did not ask for it, you can ignore this mail: your password stays as it is.',
    knownSubject: 'You already have a Zarvo account',
    knownMail:
      'Somebody, probably you, tried to create a Zarvo account with this address. It has one already: ' +
      'sign in with it, or choose “Forgot password?” in Zarvo to set a new password.',
    confirmed: 'Your address is confirmed',
    confirmedNote: 'Go back to Zarvo and sign in.',
    deadLink: 'This link no longer works',
    deadLinkNote: 'It was used already, or it is too old. Ask for a new one in Zarvo.',
    newPassword: 'Set a new password',
    // Setting the password has to end the sessions of the identity for this sentence to stay true.
    newPasswordFor: (email: string) => `For ${email}. It signs you out on all your devices.`,
    password: 'New password',
    setPassword: 'Set password',
    closed: 'Zarvo was closed meanwhile. Start it again, and ask for a new link there.',
    'password-too-short': 'Use a password of at least 8 characters.',
    'password-too-long': 'Use a password of at most 128 characters.',
    passwordSet: 'Your password is set',
    passwordSetNote: 'Go back to Zarvo and sign in with it.',
    signedIn: 'You are signed in',
    signedInNote: 'You can close this page and go back to Zarvo.',
    notSignedIn: 'Signing in did not finish',
    notSignedInNote: 'Go back to Zarvo to see why, and try again.',
    signInExpired: 'That sign-in took too long',
    signInExpiredNote: 'Go back to Zarvo and try again.',
  },
  'pt-BR': {
    confirmSubject: 'Confirme seu e-mail no Zarvo',
    // The same promise of 24 hours as in the English mail.
    confirmMail: (link) =>
      `Abra este link para confirmar seu endereço. Ele vale por 24 horas:\n\n${link}\n\n` +
      'Se você não criou uma conta do Zarvo, pode ignorar este e-mail.',
    passwordSubject: 'Defina uma nova senha do Zarvo',
    // Says both limits of the English mail: one use, and one hour.
    passwordMail: (link) =>
      `Abra este link para definir uma nova senha. Ele funciona uma vez, dentro de uma hora:\n\n${link}\n\n` +
      'Se você não pediu isso, pode ignorar este e-mail: sua senha continua a mesma.',
    knownSubject: 'Você já tem uma conta do Zarvo',
    knownMail:
      'Alguém, provavelmente você, tentou criar uma conta do Zarvo com este endereço. Ele já tem uma: ' +
      'entre com ela ou escolha “Esqueceu a senha?” no Zarvo para definir uma nova senha.',
    confirmed: 'Seu endereço está confirmado',
    confirmedNote: 'Volte ao Zarvo e entre na sua conta.',
    deadLink: 'Este link não funciona mais',
    deadLinkNote: 'Ele já foi usado ou é antigo demais. Peça um novo no Zarvo.',
    newPassword: 'Defina uma nova senha',
    // The address goes into the sentence exactly as it is passed in, as in English.
    newPasswordFor: (email) => `Para ${email}. Isso encerra sua sessão em todos os dispositivos.`,
    password: 'Nova senha',
    setPassword: 'Definir senha',
    closed: 'O Zarvo foi fechado nesse meio-tempo. Inicie-o de novo e peça um novo link nele.',
    'password-too-short': 'Use uma senha de pelo menos 8 caracteres.',
    'password-too-long': 'Use uma senha de no máximo 128 caracteres.',
    passwordSet: 'Sua senha foi definida',
    passwordSetNote: 'Volte ao Zarvo e entre com ela.',
    signedIn: 'Você entrou na sua conta',
    signedInNote: 'Pode fechar esta página e voltar ao Zarvo.',
    notSignedIn: 'A entrada não foi concluída',
    notSignedInNote: 'Volte ao Zarvo para ver o motivo e tente de novo.',
    signInExpired: 'A entrada demorou demais',
    signInExpiredNote: 'Volte ao Zarvo e tente de novo.',
  },
})

/** The language that a client or a link names; English when it names none that is here. */
export function localeOf(value: unknown): Locale {
  // Takes anything, so a caller can pass a field or a query value unchecked. A missing value, a
  // number or an unknown language gives the default instead of an error, and a supported one comes
  // back as it was given.
  return isSupportedLocale(value) ? value : DEFAULT_LOCALE
}
