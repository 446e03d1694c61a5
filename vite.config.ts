import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { bootPage } from './scripts/bootPage.ts';
import { findChromium } from './scripts/chromium.js';
import { chunkGroups } from './scripts/chunks.ts';
import { contentPolicy } from './scripts/contentPolicy.ts';
import { iconImports } from './scripts/iconImports.ts';
import { preloadFirstScreen } from './scripts/preloadFirstScreen.ts';
import { productionRouter } from './scripts/productionRouter.ts';
import { sourceRevision } from './scripts/revision.ts';

const scratch = process.env.MIVORA_SCRATCH;

export default defineConfig({
  plugins: [
    iconImports(),
    react({ compiler: true }),
    productionRouter(),
    bootPage(),
    preloadFirstScreen(),
    contentPolicy(),
  ],
  // With the paths of `tsconfig.json`, Vitest mocks nothing in a folder whose name has a space or an accent.
  resolve: { alias: { '~': fileURLToPath(new URL('app', import.meta.url)) } },
  define: {
    __BUILD__: JSON.stringify(process.env.MIVORA_BUILD ?? '0'),
    __BUILD_TIME__: JSON.stringify(new Date().toISOString()),
    __REVISION__: JSON.stringify(sourceRevision()),
  },
  // Several builds and test runs can work side by side in one checkout when each has its own folder.
  cacheDir: scratch && `node_modules/.vite-${scratch}`,
  server: { port: 5173 },
  preview: {
    port: 5173,
    strictPort: true,
    // A page can't forbid this by itself.
    headers: { 'Content-Security-Policy': "frame-ancestors 'none'" },
  },
  build: {
    outDir: scratch ? `node_modules/.dist-${scratch}` : 'dist',
    target: 'es2022',
    // The map renderer is one file of 1.1 MB, loaded only when a map comes into view.
    chunkSizeWarningLimit: 1200,
    modulePreload: { polyfill: false },
    rolldownOptions: {
      output: {
        entryFileNames: 'assets/start-[hash].js',
        // Some web servers don't know what an `.mjs` file is, so browsers wouldn't run it.
        assetFileNames: ({ names }) => `assets/[name]-[hash]${names[0]?.endsWith('.mjs') ? '.js' : '[extname]'}`,
        codeSplitting: { groups: chunkGroups },
      },
    },
  },
  test: {
    // A busy machine takes longer to bring a page's files.
    expect: { poll: { timeout: 20_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: 'rules',
          sequence: { groupOrder: 0 },
          testTimeout: 20_000,
          hookTimeout: 20_000,
          include: ['app/**/*.test.ts', 'tests/server/*.test.ts'],
          environment: 'node',
          // Starting a process for each file takes five times as long.
          isolate: false,
          setupFiles: ['tests/freshStart.ts'],
          // It looks for the phone's shell when it loads, so it has to be loaded anew like the app's own modules.
          server: { deps: { inline: ['@capacitor/core'] } },
        },
      },
      {
        extends: true,
        // React is in use before the tests are loaded, and must not be prepared a second time for them.
        optimizeDeps: { include: ['react', 'react/compiler-runtime', 'react/jsx-dev-runtime', 'react-dom/client'] },
        test: {
          name: 'page',
          sequence: { groupOrder: 1 },
          include: ['app/**/*.test.tsx'],
          testTimeout: 60_000,
          setupFiles: ['app/lib/testing/clearStorage.ts', 'app/i18n/testing/texts.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: findChromium() } }),
            instances: [{ browser: 'chromium', viewport: { width: 390, height: 844 } }],
          },
        },
      },
      {
        extends: true,
        test: {
          name: 'journeys',
          sequence: { groupOrder: 2 },
          include: ['tests/journeys/**/*.test.ts'],
          environment: 'node',
          // Most of a file's start is to load the server that all of them use.
          isolate: false,
          globalSetup: 'tests/journeys/site.ts',
          setupFiles: ['tests/journeys/setup.ts'],
          // Each worker drives a browser of several processes.
          maxWorkers: '50%',
          // On a busy machine a browser can miss a click.
          retry: 1,
          testTimeout: 90_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
});
