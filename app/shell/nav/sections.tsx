import { type TextKey, useTranslate } from '~/i18n/runtime';

/** The parts of the app that its menu lists; the user may put them in another order. */
export const menuSectionIds = ['home', 'chats', 'people', 'mail', 'map', 'media', 'organiser'] as const;
export type MenuSection = (typeof menuSectionIds)[number];

/** The others show in the menu only while the user is there. */
export type Section = MenuSection | 'threads' | 'messages' | 'search';

export const menuSectionLabels: Record<MenuSection, TextKey> = {
  home: 'nav.home',
  chats: 'nav.chats',
  people: 'nav.contacts',
  mail: 'nav.mail',
  map: 'nav.map',
  media: 'nav.media',
  organiser: 'services.organiser',
};

const sectionLabels: Record<Section, TextKey> = {
  ...menuSectionLabels,
  threads: 'nav.threads',
  messages: 'nav.messages',
  search: 'nav.search',
};

export const sectionPaths: Record<Section, string> = {
  home: '/',
  chats: '/chats',
  people: '/people',
  mail: '/mail-view',
  map: '/maps',
  media: '/media',
  organiser: '/organiser',
  threads: '/threads',
  messages: '/messages',
  search: '/find',
};

/** The section that a path belongs to, if any, and whether it is a page inside that section. */
export function sectionOfPath(path: string): { current?: Section; inside: boolean } {
  const place = path.replace(/(.)\/+$/, '$1');
  const current = (Object.keys(sectionPaths) as Section[]).find((section) => {
    const at = sectionPaths[section];
    return place === at || (at !== '/' && place.startsWith(`${at}/`));
  });
  return { current, inside: !current || place !== sectionPaths[current] };
}

/** What a section is called in the header and the menu. */
export function SectionLabel({ section }: { section: Section }) {
  const t = useTranslate();
  if (section !== 'organiser') return t(sectionLabels[section]);
  return t.rich('nav.organiserTab', { org: <span className="tab-org">Org</span> });
}
