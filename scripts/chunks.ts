import type { Rolldown } from 'vite';
import { languages } from '../app/i18n/languages.ts';

type Graph = Pick<Rolldown.ChunkingContext, 'getModuleInfo'>;

/** Folders whose shared modules go into one file. Each of the other folders gets a file of its own. */
const tiers: Record<string, string[]> = {
  shell: ['lib', 'i18n', 'core', 'shell'],
  features: ['maps', 'people', 'news', 'files', 'composer', 'speech', 'sessions'],
};

/** What is loaded by itself: the screens, and the parts that few conversations have. */
const entry = /\/app\/(?:routes\/(?:\w+\/)*|conversation\/parts\/(?=lateParts))(\w+)\.tsx?$/;

/**
 * The screens (lazily loaded files below app/routes, by file name) that import a module, directly or not. With
 * `throughLazy`, dynamic imports count too, and code that the root loads counts as the screen "root".
 */
function screensUsing(id: string, graph: Graph, throughLazy = false): string[] {
  const screens: string[] = [];
  const seen = new Set([id]);
  for (const current of seen) {
    const { importers = [], dynamicImporters = [], isEntry } = graph.getModuleInfo(current) ?? {};
    const screen = dynamicImporters.length ? entry.exec(current)?.[1] : undefined;
    if (screen) screens.push(screen);
    if (isEntry && throughLazy) screens.push('root');
    for (const importer of throughLazy && !screen ? [...importers, ...dynamicImporters] : importers) seen.add(importer);
  }
  return screens;
}

/** A new user's first screen loads only what it needs, and the conversation only the part of that which it needs too. */
const welcomeChunk = (screens: string[]) => (screens.includes('thread') ? 'common' : 'welcome');

/**
 * Home and the conversation are opened most, so neither loads what only the other one uses. The late parts of a conversation
 * find the rest of what they need in one file, and not among that of all other screens.
 */
function shareOf(screens: string[]): string {
  const inThread = screens.includes('thread');
  if (screens.includes('home')) return inThread || screens.includes('lateParts') ? 'daily' : 'home';
  if (inThread) return 'thread';
  return screens.includes('lateParts') ? 'late' : 'shared';
}

/** The icons of the screens with a size limit go with those screens; all others share one file. */
function iconChunk(screens: string[]): string {
  if (screens.includes('welcome')) return welcomeChunk(screens);
  const share = shareOf(screens);
  return share === 'shared' ? 'icons' : `${share}-shell`;
}

/**
 * Names the chunk of a module that a screen needs. Left alone, the bundler makes a file for every combination of
 * importers: dozens per screen. The conversation, which is opened most, loads nothing it does not use; other screens
 * load a little extra in exchange for few files. Chunks cannot form a cycle, because a module's imports are used by at
 * least the same screens and lie in the same or a lower folder.
 */
function screenChunk(id: string, graph: Graph): string | null {
  if (id.includes('/node_modules/')) return id.includes('/lucide-react/') ? iconChunk(screensUsing(id, graph)) : null;
  const folder = /.*\/app\/(\w+)\//.exec(id)?.[1];
  if (!folder) return null;
  const screens = screensUsing(id, graph);
  // No screen at all: a sheet, player or picker, which is loaded on first use.
  if (!screens[0]) return null;
  if (screens.includes('welcome')) return welcomeChunk(screens);
  // If lazy code elsewhere uses it too, it is shared: that code must not pull in this whole screen.
  if (screensUsing(id, graph, true).length === 1) return screens[0];
  const tier = Object.keys(tiers).find((name) => tiers[name]?.includes(folder)) ?? folder;
  return `${shareOf(screens)}-${tier}`;
}

/** How the build divides the code into files. An earlier group takes its modules first. */
export const chunkGroups: Rolldown.CodeSplittingGroup[] = [
  ...languages.flatMap((code) =>
    ['first', 'sheets', 'screens'].map((part) => ({
      name: `texts-${part}-${code}`,
      test: `/dictionaries/${code}/${part}`,
    })),
  ),
  { name: 'start', tags: ['$initial' as const] },
  { name: screenChunk, debugName: 'screens', includeDependenciesRecursively: false },
].map((group, index, all) => ({ ...group, priority: all.length - index }));
