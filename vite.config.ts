import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { oldestBrowsers } from './scripts/build/browsers.mjs'
import { colorMixPlugin } from './scripts/build/color-mix.ts'
import { textsPlugin } from './scripts/texts-plugin.ts'

const servicePort = process.env.SERVICE_PORT ?? '4173'

export default defineConfig({
  plugins: [
    // An address under /static/ is what it says; the build does not look for the file.
    vue({ template: { transformAssetUrls: { includeAbsolute: false } } }),
    textsPlugin(),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  css: { postcss: { plugins: [colorMixPlugin()] } },
  build: {
    target: Object.entries(oldestBrowsers).map(([name, version]) => name + version),
    chunkSizeWarningLimit: 900,
    // One file each instead of dozens of tiny ones that the first screen would wait for.
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            { name: 'vue', test: /node_modules\/(@vue|vue)\//, priority: 1 },
            { name: 'icons', test: /lucide/ },
            { name: 'ui', test: /components\/ui\// },
          ],
        },
      },
    },
  },
  server: {
    port: 5173,
    proxy: {
      '/chat': { target: `http://localhost:${servicePort}`, ws: true },
      '/mobile': `http://localhost:${servicePort}`,
      '^/(docs/|quenvale-.*html)': `http://localhost:${servicePort}`,
    },
  },
  test: {
    silent: 'passed-only', // failures that a test provokes are logged, and say nothing new
    projects: [
      {
        extends: true,
        test: { name: 'unit', include: ['src/**/*.test.ts', '{service,scripts}/**/*.test.ts'] },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          // After the unit tests, and few at a time: each drives a browser of its own.
          sequence: { groupOrder: 1 },
          maxWorkers: '50%',
          include: ['e2e/**/*.test.ts'],
          globalSetup: './e2e/support/build.ts',
          testTimeout: 30_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 10_000 } },
        },
      },
    ],
  },
})
