import { addDatabaseFiles, completeService } from './service-files.mjs'
import { completeRuntime, completeShell } from './shell-files.mjs'

const SHELL = 'client/dist/desktop'
/** Where plain Node finds the stand-in for the desktop runtime; the runtime itself ignores it. */
const RUNTIME = `${SHELL}/node_modules/electron`

// Every program for Node that the build makes. `entries` maps the name of an output file to its
// source; what several entries of one row share becomes a chunk of its own, and what they import
// on demand is loaded on demand. Installed packages are bundled in, unless `external` names them.
export const bundles = [
  {
    name: 'service',
    entries: {
      'daemon-cli': 'daemon/entries/daemon-cli.ts',
      'daemon-entry': 'daemon/entries/daemon-entry.ts',
      'content-thread': 'daemon/entries/content-thread.ts',
      'screen-thread': 'daemon/entries/screen-thread.ts',
      'reading-thread': 'daemon/entries/reading-thread.ts',
      'relay-thread': 'daemon/entries/relay-thread.ts',
      'source-worker': 'daemon/entries/source-worker.ts',
      'files-worker': 'daemon/entries/files-worker.ts',
    },
    directory: 'daemon/dist',
    format: 'cjs',
    // Their native files are found beside their own.
    external: ['@lydell/node-pty', '@napi-rs/keyring'],
    after: () => completeService('daemon/dist'),
  },
  {
    name: 'cloud',
    entries: { main: 'cloud/main.ts' },
    directory: 'cloud/dist',
    format: 'cjs',
    after: () => addDatabaseFiles('cloud/dist'),
  },
  {
    name: 'relay',
    entries: { main: 'relay/main.ts' },
    directory: 'relay/dist',
    format: 'cjs',
  },
  {
    name: 'shell',
    entries: { main: 'client/desktop/main.ts' },
    directory: SHELL,
    format: 'esm',
    external: ['electron'],
    after: () => completeShell(SHELL),
  },
  // A bridge script must be one file: a sandboxed page cannot load what it would share.
  {
    name: 'shell-bridge',
    entries: { main: 'client/desktop/preload/main.ts' },
    directory: `${SHELL}/preload`,
    format: 'cjs',
    external: ['electron'],
  },
  {
    name: 'shell-bridge-mini-recorder',
    entries: { 'mini-recorder': 'client/desktop/preload/mini-recorder.ts' },
    directory: `${SHELL}/preload`,
    format: 'cjs',
    external: ['electron'],
  },
  {
    name: 'mini-recorder',
    entries: { 'mini-recorder': 'client/desktop/pages/mini-recorder/index.ts' },
    directory: `${SHELL}/pages`,
    format: 'iife',
  },
  {
    name: 'desktop-runtime',
    entries: { index: 'desktop-runtime/index.ts' },
    directory: RUNTIME,
    format: 'esm',
    external: ['playwright-core'],
    after: () => completeRuntime(RUNTIME),
  },
  {
    name: 'desktop-runtime-page',
    entries: { index: 'desktop-runtime/page/index.ts' },
    directory: `${RUNTIME}/page`,
    format: 'cjs',
  },
]
