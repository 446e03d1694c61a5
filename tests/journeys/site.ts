import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import { preview } from 'vite';
import type { TestProject } from 'vitest/node';

declare module 'vitest' {
  interface ProvidedContext {
    /** Where the built app is served. */
    site: string;
  }
}

/** Serves the built app while the journeys run. */
export default async function serveSite(project: TestProject) {
  const { root, build } = project.vite.config;
  if (!existsSync(resolve(root, build.outDir, 'index.html'))) {
    throw new Error(`No built app in ${build.outDir}. "npm run journeys -- <name>" builds it first.`);
  }
  // Otherwise each page has all files compressed anew.
  const headers = { 'Content-Encoding': 'identity' };
  const site = await preview({ preview: { port: 0, strictPort: false, headers }, logLevel: 'warn' });
  const address = site.httpServer.address();
  if (!address || typeof address === 'string') throw new Error('The app is not served.');
  project.provide('site', `http://localhost:${address.port}`);
  return () => site.close();
}
