/** The headers that go with requests to the cloud, beside the session. */

/** The sync credential of the calling device. */
export const DEVICE_CREDENTIAL_HEADER = 'x-zarvo-device'
/** With a sign-up, what shows an embedded cloud that its own computer's service asks. */
export const COMPUTER_KEY_HEADER = 'x-zarvo-computer'
/** The token of the person check, with requests that make the cloud send an e-mail. */
export const CHALLENGE_HEADER = 'x-zarvo-challenge'
