import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { languages } from './app/i18n/languages.ts';
import { bootPage } from './scripts/bootPage.ts';
import { findChromium } from './scripts/chromium.js';
import { sourceRevision } from './scripts/revision.ts';

const scratch = process.env.MIVORA_SCRATCH;

export default defineConfig({
  plugins: [react({ compiler: true }), bootPage()],
  resolve: { tsconfigPaths: true },
  define: {
    __BUILD__: JSON.stringify(process.env.MIVORA_BUILD ?? '0'),
    __REVISION__: JSON.stringify(sourceRevision()),
  },
  // Several builds and test runs can work side by side in one checkout when each has its own folder.
  cacheDir: scratch && `node_modules/.vite-${scratch}`,
  server: { port: 5173 },
  preview: { port: 5173, strictPort: true },
  build: {
    outDir: scratch ? `node_modules/.dist-${scratch}` : 'dist',
    target: 'es2022',
    chunkSizeWarningLimit: 700,
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            // Each language is a file of its own, English too: a new version of the app seldom changes its texts.
            ...languages.map((code) => ({ name: `dictionary-${code}`, test: `/dictionaries/${code}`, priority: 1 })),
            // What every start needs comes as one file: two dozen small ones pack worse.
            { name: 'start', tags: ['$initial' as const] },
          ],
        },
      },
    },
  },
  test: {
    // A busy machine takes longer to bring a page's files.
    expect: { poll: { timeout: 10_000 } },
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
        },
      },
      {
        extends: true,
        test: {
          name: 'page',
          sequence: { groupOrder: 1 },
          include: ['app/**/*.test.tsx'],
          setupFiles: ['app/lib/testing/clearStorage.ts'],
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
          globalSetup: 'tests/journeys/site.ts',
          testTimeout: 30_000,
          hookTimeout: 30_000,
        },
      },
    ],
  },
});
