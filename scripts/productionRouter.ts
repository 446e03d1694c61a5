import { resolve } from 'node:path';
import type { Plugin } from 'vite';

const folder = resolve('node_modules/react-router/dist/production');

/** Builds the app with the router’s production code. Its package names only that for development. */
export const productionRouter = (): Plugin => ({
  name: 'production-router',
  apply: 'build',
  config: () => ({
    resolve: { alias: { 'react-router/dom': `${folder}/dom-export.mjs`, 'react-router': `${folder}/index.mjs` } },
  }),
});
