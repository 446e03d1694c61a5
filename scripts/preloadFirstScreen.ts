import type { Plugin, Rolldown } from 'vite';
import { languageKey, languages } from '../app/i18n/languages.ts';

/** The screens that the app is usually opened on: a pattern of the path, and the file in app/routes/screens. */
const firstScreens = { '^/t/[^/]+$': 'thread', '^/$': 'home', '^/chats$': 'chats', '^/welcome$': 'welcome' };

/** A chunk's file, the files it imports, and the style sheets of them all. */
function filesOf(first: Rolldown.OutputChunk | undefined, chunks: Rolldown.OutputChunk[]): string[] {
  const needed = new Set(first ? [first] : []);
  for (const { imports } of needed) {
    for (const chunk of chunks) if (imports.includes(chunk.fileName)) needed.add(chunk);
  }
  return [...needed].flatMap(({ fileName, viteMetadata }) => [fileName, ...(viteMetadata?.importedCss ?? [])]);
}

type FilesByKey = Record<string, string[]>;

const preloadScript = (base: string, screens: FilesByKey, dictionaries: FilesByKey) => `try {
  const base = ${JSON.stringify(base)};
  let path = '/' + location.pathname.slice(base.length);
  const start = localStorage.getItem('mivora.chat.device') ? '/' : '/welcome';
  if (path === '/' && !location.search) path = (localStorage.getItem('mivora.lastRoute') || start).split('?')[0];
  const screen = ${JSON.stringify(Object.entries(screens))}.find(([pattern]) => RegExp(pattern).test(path));
  const dictionary = ${JSON.stringify(dictionaries)}[localStorage.getItem(${JSON.stringify(languageKey)}) || 'en'];
  for (const file of [...(screen ? screen[1] : []), ...(dictionary || [])]) {
    const kind = file.endsWith('.css') ? { rel: 'preload', as: 'style' } : { rel: 'modulepreload' };
    document.head.append(Object.assign(document.createElement('link'), kind, { crossOrigin: '', href: base + file }));
  }
} catch {}`;

/** Makes the page request its first screen and the user's dictionary right away, in parallel with the start chunk. */
export function preloadFirstScreen(): Plugin {
  let base = '/';
  return {
    name: 'preload-first-screen',
    apply: 'build',
    configResolved(config) {
      base = config.base;
    },
    transformIndexHtml(html, { bundle = {} }) {
      const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
      const filesFor = (module: string) => {
        const chunk = chunks.find(({ moduleIds }) => moduleIds.some((id) => id.endsWith(module)));
        const facade = chunks.find(({ facadeModuleId }) => facadeModuleId?.endsWith(module));
        return filesOf(facade ?? chunk, chunks).filter((file) => !html.includes(file));
      };
      const screens = Object.entries(firstScreens).map(([path, name]) => [path, filesFor(`/screens/${name}.tsx`)]);
      const dictionaries = languages.map((code) => [code, filesFor(`/dictionaries/${code}/first.ts`)]);
      const script = preloadScript(base, Object.fromEntries(screens), Object.fromEntries(dictionaries));
      // Ahead of the style sheet, which would block an inline script until it has loaded.
      return html.replace('<script type="module"', (tag) => `<script>${script}</script>\n    ${tag}`);
    },
  };
}
