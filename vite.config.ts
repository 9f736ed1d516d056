import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { FlowsFirst } from './e2e/support/sequencer.ts'
import { oldestBrowsers } from './scripts/build/browsers.mjs'
import { colorMixPlugin } from './scripts/build/color-mix.ts'
import { ellipsisPlugin } from './scripts/build/ellipsis.ts'
import { compileHintPlugin } from './scripts/build/compile-hint.ts'
import { pageLinksPlugin } from './scripts/build/page-links.ts'
import { securityPolicyPlugin } from './scripts/build/security-policy.ts'
import { textsPlugin } from './scripts/build/texts.ts'
import packageInfo from './package.json' with { type: 'json' }

const servicePort = process.env.PORT ?? '4173'

export default defineConfig({
  plugins: [
    // URLs under /static/ are left as they are.
    vue({
      features: { optionsAPI: false },
      template: {
        transformAssetUrls: { includeAbsolute: false },
        // A build under the test runner would keep them, and one beside a component's root costs it its parent's styles.
        compilerOptions: { comments: false },
      },
    }),
    textsPlugin(),
    pageLinksPlugin(),
    compileHintPlugin(),
    securityPolicyPlugin(),
    {
      name: 'local-phone',
      apply: 'serve',
      transformIndexHtml: () => [{ tag: 'script', attrs: { src: '/phone/host.js' } }],
    },
  ],
  define: { 'import.meta.env.APP_VERSION': JSON.stringify(packageInfo.version) },
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  css: { postcss: { plugins: [colorMixPlugin(), ellipsisPlugin()] } },
  build: {
    target: Object.entries(oldestBrowsers).map(([name, version]) => name + version),
    chunkSizeWarningLimit: 900,
    rolldownOptions: {
      // On a slow machine the compiler of the components would be reported as a slow plugin.
      checks: { bundlerTimings: false },
      // A namespace of the API goes only into the chunks that call it.
      treeshake: { moduleSideEffects: [{ test: /src\/api\/(modules\/|index)/, sideEffects: false }] },
      output: {
        codeSplitting: {
          groups: [
            // All that the first screen needs is one file.
            { name: 'app', tags: ['$initial'], priority: 1 },
            // So are the icons, controls and helpers that several later pages use: each would be a request of its own.
            {
              name: 'shared',
              test: /lucide|@vueuse|src\/(utils\/(app|async|format|gestures)|components\/ui)\/(?!.*(Picker|Wheel|wheel))/,
              minShareCount: 2,
            },
          ],
        },
      },
    },
  },
  server: {
    port: 5173,
    proxy: {
      '/chat': { target: `http://localhost:${servicePort}`, ws: true },
      '/phone/': `http://localhost:${servicePort}`,
      '/static/live2d/': `http://localhost:${servicePort}`,
      '/mobile': `http://localhost:${servicePort}`,
      '^/(docs/|(quenvale|vesmoro)-.*html)': `http://localhost:${servicePort}`,
    },
  },
  test: {
    silent: 'passed-only', // tests provoke failures, which are logged
    sequence: { sequencer: FlowsFirst },
    projects: [
      {
        extends: true,
        test: { name: 'unit', include: ['{src,service,scripts}/**/*.test.ts'], testTimeout: 30_000 },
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
          // Wide enough for a busy machine. A step that hangs fails earlier, by its own limit of 30 s or less.
          testTimeout: 120_000,
          hookTimeout: 60_000,
          // Marked in the output, and to be mended: a step that depends on the machine's speed.
          retry: 1,
          expect: { poll: { timeout: 20_000 } },
        },
      },
    ],
  },
})
