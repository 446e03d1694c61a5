import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { bootPage } from './scripts/bootPage.ts';
import { findChromium } from './scripts/chromium.js';

export default defineConfig({
  plugins: [react({ compiler: true }), bootPage()],
  resolve: { tsconfigPaths: true },
  define: { __BUILD__: JSON.stringify(process.env.MIVORA_BUILD ?? '0') },
  server: { port: 5173 },
  preview: { port: 5173, strictPort: true },
  build: { target: 'es2022', chunkSizeWarningLimit: 700 },
  test: {
    projects: [
      {
        extends: true,
        test: { name: 'rules', include: ['app/**/*.test.ts', 'tests/server/*.test.ts'], environment: 'node' },
      },
      {
        extends: true,
        test: {
          name: 'page',
          include: ['app/**/*.test.tsx'],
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
