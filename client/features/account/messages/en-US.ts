/** The account feature's English texts. */
import type { AccountSignInFailure } from '@zarvo/contracts/cloud/profile'
import type { SyncAttention, SyncStatus } from '@zarvo/contracts/daemon/account'
import { counted } from './counted.ts'

/**
 * Taken from the contract, so the three tables under `attention` must cover exactly its problems.
 * One added there fails the type check here until `fromElsewhere`, `fromHere` and `short` each
 * have a text for it, and a key that the contract does not know is refused as well.
 */
type SyncProblem = SyncAttention['problem']
/**
 * Keeps `sync.states` complete in the same way: each state of the contract needs its name there.
 */
type SyncState = SyncStatus['state']
/**
 * A status may come without a failure. NonNullable takes that case out, since a table's keys can
 * only be the failures themselves, and no failure needs no text.
 */
type SyncFailure = NonNullable<SyncStatus['failure']>

/**
 * Stands in both `fromElsewhere` and `fromHere`. `describe` in use-attention.ts picks the table by
 * where the change came from, but for this problem it is the person's own change that no longer
 * fits either way, so both must say the same.
 */
const noLongerFits = 'Your change no longer fits after a change from another device.'

/**
 * Fixed texts are plain strings, and texts with something to fill in are functions that put their
 * argument in unchanged. Those made with `counted` take the number already written out, not a
 * number: counted('1 item', 'items') gives '1 item' for '1' and '12 items' for '12'. The
 * comparison is with the text '1', so a caller formats the number first. `satisfies` checks a
 * table's keys and still leaves the object its own inferred type.
 */
export const english = {
  signIn: {
    back: 'Back',
    titles: {
      'sign-in': 'Sign in to Zarvo',
      'sign-up': 'Create your Zarvo account',
      reset: 'Reset your password',
      'check-email': 'Check your email',
      'reset-sent': 'Check your email',
      browser: 'Continue in your browser',
    },
    confirm: {
      'sign-in': 'Sign in',
      'sign-up': 'Create account',
      reset: 'Send link',
      'check-email': 'Sign in',
      'reset-sent': 'Back to sign in',
      browser: 'Open the browser again',
    },
    resetLead: 'Enter your account’s email. Zarvo sends a link to set a new password.',
    // Names two steps, because opening the link only confirms the address. The button for
    // 'check-email' therefore reads 'Sign in' and not something like 'Done'.
    linkSent: (email: string) =>
      `Zarvo sent a link to ${email}. Open it to confirm your address, then sign in.`,
    // Speaks of a link that was sent before, where `linkSent` tells of one sent just now. The
    // failure 'email-not-verified' says much the same without the address, so this one suits a
    // place where the address is known.
    unconfirmed: (email: string) =>
      `Confirm ${email} first: open the link Zarvo sent to it, then sign in.`,
    // The 'If' matters: the sentence is true whether or not an account uses the address, so it
    // does not tell anyone which addresses have accounts. Keep that condition when rewording it.
    resetSent: (email: string) =>
      `If an account uses ${email}, Zarvo sent it a link to set a new password.`,
    mailInFile:
      'Zarvo’s cloud runs on this computer and sends no mail. It wrote yours into a file; open its link to set a new password.',
    // Says outright what `resetSent` leaves open. It speaks only of accounts on this computer, and
    // so belongs with `mailInFile`, to the cloud that runs here and sends no mail.
    noMail: (email: string) => `No account on this computer uses ${email}.`,
    // The provider stands in the middle of a sentence, so it has to be the name that people read
    // and not an identifier in lower case.
    inBrowser: (provider: string) =>
      `Finish signing in with ${provider} in your browser. Zarvo opens once you are done.`,
    // Takes the same readable name as `inBrowser`, so that the button and the text after it speak
    // of one provider in one way.
    continueWith: (provider: string) => `Continue with ${provider}`,
    lastUsed: 'Last used',
    firstTime: 'Signing in with a provider for the first time creates your account.',
    or: 'or',
    email: 'Email',
    password: 'Password',
    passwordHint: 'Use at least 8 characters.',
    forgot: 'Forgot password?',
    noAccount: 'No account yet?',
    createAccount: 'Create an account',
    hasAccount: 'Already have an account?',
    signIn: 'Sign in',
    sendAgain: 'Send the link again',
    anotherEmail: 'Use another email',
    sentAgain: 'Sent. Check your inbox, and your spam folder too.',
    note: 'Zarvo keeps your sign-in in the Vault on this device.',
    /** Only the cloud of this computer tells; it then knows no other reason to refuse. */
    emailTaken: 'An account already uses that email. Sign in with its password instead.',
    failures: {
      'invalid-credentials':
        'That email and password do not match an account. Check them, or choose “Forgot password?”.',
      'email-not-verified': 'Confirm your email first: open the link Zarvo sent to it.',
      'password-too-short': 'Use a password of at least 8 characters.',
      'password-too-long': 'Use a password of at most 128 characters.',
      'rate-limited': 'Too many attempts. Wait a minute and try again.',
      'challenge-failed':
        'Zarvo could not confirm that a person asked. Wait for the check to finish, then try again.',
      'provider-failed': 'Signing in with the provider did not finish. Try again.',
      'provider-email-unverified':
        'That account does not confirm its email address to Zarvo. Sign in another way.',
      cancelled: 'Signing in was cancelled.',
      expired: 'That sign-in took too long. Try again.',
      unreachable: 'Zarvo’s cloud could not be reached. Check your connection, then try again.',
      unavailable: 'Zarvo could not do that right now. Try again later.',
    } satisfies Record<AccountSignInFailure, string>,
  },
  challenge: {
    title: "Zarvo's check that a person is asking",
    failed: "Zarvo's check did not finish. Check your connection, then",
    retry: 'try again',
  },
  preparing: {
    title: 'Content on this computer',
    // Both arguments are whole phrases, made with `desks` and `items` below, not bare numbers.
    // With desks('1') and items('12') it reads 'This computer has 1 Desk and 12 items saved before
    // you signed in.' Bare numbers would leave 'has 1 and 12 saved'.
    summary: (desks: string, items: string) =>
      `This computer has ${desks} and ${items} saved before you signed in.`,
    desks: counted('1 Desk', 'Desks'),
    items: counted('1 item', 'items'),
    question: 'Add them to your account, so they sync like everything else, or keep them aside?',
    note: 'Zarvo keeps a backup of them either way. Kept aside, they stay in Zarvo’s backups folder and can be restored by hand.',
    setAside: 'Keep aside',
    join: 'Add to my account',
    offline:
      'Zarvo’s cloud could not be reached. Your content comes to this computer the first time it connects after you sign in.',
    failed: 'Your content could not be prepared on this computer.',
    retry: 'Try again',
    signOut: 'Sign out',
  },
  removed: {
    title: 'This computer was removed from your account',
    lead: 'Another device removed it, so it no longer syncs. Your content is safe in Zarvo’s cloud.',
    unsent: counted(
      '1 change made on this computer did not reach Zarvo’s cloud. Export it to keep a copy, then sign out.',
      'changes made on this computer did not reach Zarvo’s cloud. Export them to keep a copy, then sign out.',
    ),
    allSent:
      'Everything made on this computer reached the cloud. Sign out, then sign in again to use Zarvo here.',
    note: 'Signing out erases this computer’s copy of your content. A copy of what did not reach the cloud stays in Zarvo’s backups folder.',
    export: 'Export changes',
    signOut: 'Sign out',
    exportFailed: 'The changes could not be exported. Try again.',
  },
  attention: {
    untitled: 'Something that was deleted here',
    fromElsewhere: {
      partial: 'Only part of another device’s change reached this device.',
      'other-store': 'Another device’s change belongs to other content.',
      'missing-desk': 'Another device’s change needs a Desk that isn’t on this device.',
      'missing-parent': 'Another device’s change needs a folder that isn’t on this device.',
      cycle: 'Another device’s change would put it inside itself.',
      'missing-document': 'Another device’s change needs a document that isn’t on this device yet.',
      'policy-mismatch':
        'Another device’s change would give it access that does not match where it lives.',
      forbidden: 'Another device’s change was not allowed for its account.',
      'base-content':
        'Another device’s change would put it where it cannot be: a base holds only records and Ruzavures.',
      'record-fields': 'Another device’s change does not fit this record’s Ruzavures.',
      invalid: 'Another device’s change would break it.',
      'no-longer-applies': noLongerFits,
    } satisfies Record<SyncProblem, string>,
    fromHere: {
      partial: 'Only part of your change reached the cloud.',
      'other-store': 'Your change belongs to other content.',
      'missing-desk': 'Your change needs a Desk the cloud no longer has.',
      'missing-parent': 'Your change needs a folder the cloud no longer has.',
      cycle: 'Your change would put it inside itself.',
      'missing-document': 'Your change needs a document the cloud does not have yet.',
      'policy-mismatch': 'Your change would give it access that does not match where it lives.',
      forbidden: 'You can no longer change this. Ask someone who manages it.',
      'base-content':
        'Your change would put it where it cannot be: a base holds only records and Ruzavures.',
      'record-fields':
        'Your change does not fit this record’s Ruzavures: check its main Ruzavure, its name and its values.',
      invalid: 'Your change would break it.',
      'no-longer-applies': noLongerFits,
    } satisfies Record<SyncProblem, string>,
    short: {
      partial: 'Only partly here',
      'other-store': 'Belongs elsewhere',
      'missing-desk': 'Desk not here',
      'missing-parent': 'Folder not here',
      cycle: 'Would be inside itself',
      'missing-document': 'Document not here yet',
      'policy-mismatch': 'Access does not match',
      forbidden: 'Not allowed',
      'base-content': 'Not allowed in a base',
      'record-fields': 'Does not fit its Ruzavures',
      invalid: 'Would break it',
      'no-longer-applies': 'Your change no longer fits',
    } satisfies Record<SyncProblem, string>,
    retry: 'Try again',
    discard: 'Discard my change',
    keep: 'Keep this device’s version',
    export: 'Export both versions…',
    exportFailed: 'Zarvo could not export both versions. Try again.',
    stillOpen:
      'It still doesn’t fit. Keep the current version, or try again once more changes arrive.',
  },
  statusItem: {
    name: 'Sync',
    // Expects words such as those in `sync.states`: 'Synced' gives 'Sync: Synced'. A key like
    // 'needs-attention' would be shown just as it is.
    label: (state: string) => `Sync: ${state}`,
    offline: 'Offline',
    // The number stands inside the text, and `counted` can only put it first, so the choice
    // between one and many is made here. '1' gives 'Offline · 1 item waiting' and '3' gives
    // 'Offline · 3 items waiting'. Nothing special happens for '0', which would read '0 items
    // waiting'; `offline` is the text without a number.
    offlineWaiting: (shown: string) =>
      shown === '1' ? 'Offline · 1 item waiting' : `Offline · ${shown} items waiting`,
    needAttention: counted('1 item needs attention', 'items need attention'),
    offlineDetail: 'Changes stay here and sync when you reconnect',
    attentionDetail: 'Some changes could not be merged; both versions are kept',
    attentionGroup: 'Needs attention',
    waitingGroup: 'Waiting to sync',
    // The title ends the phrase, so an empty one would leave it hanging. `attention.untitled` is
    // worded so that it can stand in a title's place.
    whatToDo: (title: string) => `What to do with ${title}`,
    more: counted('1 more item', 'more items'),
    settings: 'Sync settings…',
  },
  sync: {
    states: {
      preparing: 'Getting ready',
      synced: 'Synced',
      syncing: 'Syncing',
      offline: 'Offline',
      'needs-attention': 'Needs attention',
      removed: 'Removed',
    } satisfies Record<SyncState, string>,
    failures: {
      'signed-out': 'Sign in to Zarvo on this device, then try again.',
      offline: 'Zarvo’s cloud could not be reached. Check your connection, then try again.',
      cloud: 'Zarvo’s cloud ran into a problem and could not finish that. Try again in a moment.',
      pending:
        'Some changes on this device are not in the cloud yet. Reconnect so they sync, then try again.',
      refused:
        'Zarvo’s cloud did not accept that from this device. Try again; if it keeps happening, sign out and in again here.',
      unexpected: 'Sync could not finish that on this device. Try again.',
    } satisfies Record<SyncFailure, string>,
  },
  menu: {
    account: 'Zarvo account',
    // Needs a person to name: an empty text would end the label at its colon, and `account` is the
    // label without anybody.
    accountOf: (person: string) => `Zarvo account: ${person}`,
    manage: 'Manage account…',
    signOut: 'Sign out',
  },
  settings: {
    picture: 'Picture',
    pictureDescription: 'PNG, JPEG, WebP or GIF. Zarvo crops it to a square.',
    // The ending is the same for every name, also after an s: 'Chris' gives "Chris's picture".
    pictureOf: (name: string) => `${name}'s picture`,
    change: 'Change…',
    remove: 'Remove',
    pictureErrors: {
      unreadable: 'Zarvo cannot read that file as a picture. Use a PNG, JPEG, WebP or GIF.',
      tooDetailed: 'That picture is too detailed to fit. Try another one.',
    },
    name: 'Name',
    nameDescription: 'How Zarvo shows you. Without one, Zarvo shows your email.',
    namePlaceholder: 'Your name',
    save: 'Save',
    email: 'Email',
    emailDescription: 'Your sign-in email. Zarvo sends password reset links here.',
    sync: 'Sync',
    syncDescription: 'Changes to your Desks are saved to Zarvo Cloud.',
    pending: counted('1 change not in the cloud yet', 'changes not in the cloud yet'),
    attention: counted('1 change needs attention', 'changes need attention'),
    attentionDescription:
      'They could not be merged with changes from your other devices, and both versions are kept. Try each again, keep the current version, or export both first.',
    device: 'This device',
    signOut: 'Sign out',
    signOutDescription:
      'Your content stays in Zarvo’s cloud. Once everything made here has synced, this computer’s copy is erased; its backups stay in Zarvo’s backups folder. Your paired phone and servers stay paired, so signing in again picks up where you left off.',
    signOutAnyway: 'Sign out anyway',
    signOutAnywayTitle: 'Sign out anyway?',
    unsent: counted(
      '1 change made on this computer has not reached Zarvo’s cloud yet. Signing out now keeps a copy of it in Zarvo’s backups folder, then erases this computer’s copy of your content.',
      'changes made on this computer have not reached Zarvo’s cloud yet. Signing out now keeps a copy of them in Zarvo’s backups folder, then erases this computer’s copy of your content.',
    ),
  },
}
