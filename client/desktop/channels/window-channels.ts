/** What the page says about itself and asks of its own window. */
import { SHELL_IPC } from '@zarvo/contracts/daemon/bridge'
import type { AppInfo } from '@zarvo/contracts/daemon/shell'
import type { OpenLinks } from '../open-links.ts'
import { setShellLocale } from '../texts.ts'
import type { MainWindow } from '../windows/main-window.ts'
import { applyTitleBar } from '../windows/title-bar.ts'
import type { Channels } from './channels.ts'

/**
 * The application's info and the waiting links are answered; the other four channels are one-way,
 * so the page hears nothing back from them.
 */
export function installWindowChannels(
  channels: Channels,
  main: MainWindow,
  links: OpenLinks,
  appInfo: () => AppInfo,
): void {
  const { reload, ready, locale, titleBar } = SHELL_IPC.window
  channels.direct(SHELL_IPC.app.info, 'Untrusted app request.', appInfo)
  // The window is looked up when the message comes, not at set-up. With no current window the
  // message has no effect.
  channels.listen(reload, () => main.current?.webContents.reload())
  channels.listen(ready, () => main.show())
  channels.direct(SHELL_IPC.openLink.take, 'Untrusted update request.', () => links.take())
  // The locale is passed on just as the page sent it, without a check here.
  channels.listen(locale, setShellLocale)
  channels.listen(titleBar, (report) => {
    if (main.current) applyTitleBar(main.current, report)
  })
}
