import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import type { Plugin } from 'vite';
import { languageBootScript } from '../app/i18n/languages.ts';
import { BootScreen } from '../app/shell/brand.tsx';
import { barsBootScript } from '../app/shell/start/barsBootScript.ts';
import { retryBootScript } from '../app/shell/start/retryBootScript.ts';
import { textSizeBootScript } from '../app/shell/start/textSize/textSizes.ts';

/** Puts into the page what must stand before any file has loaded: the boot scripts and the boot screen. */
export const bootPage = (): Plugin => ({
  name: 'boot-page',
  transformIndexHtml: {
    // Before the build adds its own files to the head: a style sheet would hold up the scripts after it.
    order: 'pre',
    handler: (html) => ({
      html: html.replace('<!-- boot screen -->', () => renderToStaticMarkup(createElement(BootScreen))),
      tags: [retryBootScript, textSizeBootScript, languageBootScript, barsBootScript].map((children) => ({
        tag: 'script',
        children,
        injectTo: 'head' as const,
      })),
    }),
  },
});
