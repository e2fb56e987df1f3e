import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'
import { bootScreen } from './boot-screen.ts'
import { pluginSandbox } from './plugin-sandbox.ts'

export default defineConfig({
  plugins: [vue(), bootScreen(), pluginSandbox()],
  resolve: { dedupe: ['vue', 'pinia', 'yjs', '@codemirror/state'] },
  build: {
    target: 'chrome140',
    outDir: '../../dist/ui',
    emptyOutDir: true,
    sourcemap: true,
    // Scripts come from this computer. Naming all that each screen's script imports would make the first
    // ones larger than what it saves later; only the main window's are asked for at once.
    modulePreload: {
      resolveDependencies: (file, scripts, { hostType }) =>
        hostType === 'html' || file.includes('/App-') ? scripts : [],
    },
    // Pictures are read by address, and the page's policy allows no inlined ones there.
    assetsInlineLimit: 0,
    // The icons' drawings and the emoji are large, and load when somebody picks one.
    chunkSizeWarningLimit: 1100,
  },
})
