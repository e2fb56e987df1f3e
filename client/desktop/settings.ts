/** The values that a distributor of Zarvo may want to change, in one place. */

/** Names the application to Windows, for its taskbar and notifications. */
export const WINDOWS_APPLICATION_ID = 'example.zarvo.desktop'

/** The variable through which the development tools name the server of the interface's sources. */
export const DEVELOPMENT_SERVER_VARIABLE = 'ZARVO_DEV_SERVER'
