/** The English texts of agents and of what is started beside them. */
export const english = {
  newSession: {
    folder: 'Folder',
    selectFolder: 'Select folder',
    agentsFolder: 'The server’s agents folder',
    folderInvalid: 'Write the folder as a full path or from ~, such as ~/projects/app.',
    starting: 'Starting…',
  },
  newTerminal: {
    title: 'New terminal',
    on: 'Start on',
    noServers: 'No server can start a terminal yet.',
    failed: 'The terminal didn’t start.',
  },
}
