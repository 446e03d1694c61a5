/**
 * Holds the credited projects and fonts as plain data, with no logic. Each entry needs a name, an
 * address and a short licence identifier such as MIT or OFL-1.1, and the type checker rejects an
 * entry that lacks one. Nothing here sorts the list, so readers get it in the order written.
 */
interface CreditEntry {
  name: string;
  url: string;
  licence: string;
}

/** The open projects and fonts that the build ships. */
export const credits: CreditEntry[] = [
  { name: 'React', url: 'https://react.dev', licence: 'MIT' },
  { name: 'React Router', url: 'https://reactrouter.com', licence: 'MIT' },
  { name: 'Capacitor', url: 'https://capacitorjs.com', licence: 'MIT' },
  { name: 'Valibot', url: 'https://valibot.dev', licence: 'MIT' },
  { name: 'eventsource-parser', url: 'https://github.com/rexxars/eventsource-parser', licence: 'MIT' },
  { name: 'idb', url: 'https://github.com/jakearchibald/idb', licence: 'ISC' },
  { name: 'uqr', url: 'https://github.com/unjs/uqr', licence: 'MIT' },
  { name: 'MapLibre GL JS', url: 'https://maplibre.org', licence: 'BSD-3-Clause' },
  { name: 'Lucide', url: 'https://lucide.dev', licence: 'ISC' },
  { name: 'Simple Icons', url: 'https://simpleicons.org', licence: 'CC0-1.0' },
  { name: 'Fraunces', url: 'https://fontsource.org/fonts/fraunces', licence: 'OFL-1.1' },
  { name: 'IBM Plex Sans', url: 'https://fontsource.org/fonts/ibm-plex-sans', licence: 'OFL-1.1' },
];
