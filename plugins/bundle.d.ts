/** What the build makes of every plugin here: `import('@zarvo/plugins/NAME')`. */
import type { PluginBundle } from '@zarvo/plugin-sdk/bundle'

declare const bundle: PluginBundle
export default bundle
