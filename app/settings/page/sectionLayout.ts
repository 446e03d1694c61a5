import { searchFold, searchWords } from '~/core/sessions/chats/matchWords';
import type { Translate } from '~/i18n/runtime';
import type { GroupId } from './groups';
import type { SettingsSection } from './sections';

/** The sections whose texts hold every word of the query. */
export function matchSections(t: Translate, sections: SettingsSection[], query: string): SettingsSection[] {
  const wanted = searchWords(query);
  return sections.filter(({ words }) => {
    const text = searchFold(words.map((key) => t(key)).join(' '));
    return wanted.every((word) => text.includes(word));
  });
}

/** What stands between the sections: the choice of a server, and how the last test or change of a pairing went. */
const extras = ['server-chooser', 'connection-notes'] as const;
type Extra = (typeof extras)[number];

/** The order on the page. The voice is set on all servers at once, so with several it stands before their chooser. */
const displayOrder = (severalServers: boolean) =>
  [
    ['this-device', 'text-size', 'full-screen', 'menu-order', 'messages', 'follow-along', 'black-by-itself', 'tips'],
    ['feedback', 'check-what-i-said', 'follow-lead', 'pictures', 'notifications', 'location'],
    ['speech-here', 'web-speech-here', 'when-busy', 'music-app'],
    severalServers ? ['voice', 'server-chooser'] : [],
    ['speech-default', 'thinking', 'speed-reset'],
    ['music-bed', 'music-mood', 'balance', 'about-you', 'trakt', 'stremio-addons', 'music-log', 'language'],
    severalServers ? [] : ['voice'],
    ['advanced', 'storage', 'server-address', 'connection-notes'],
    ['connect-assistant', 'default-agent', 'coding-agents', 'presets', 'prompts', 'models', 'projects'],
    ['contacts', 'mail', 'bridges', 'personas', 'devices', 'people-access', 'services', 'sign-ins'],
  ].flat();

const groupsWithChooserOnTop: (GroupId | undefined)[] = ['music', 'chats', 'coding'];

/** One card of the page. Rows that lead to other pages share a card when they follow one another. */
export type Block = { id: string } & ({ section: SettingsSection } | { links: SettingsSection[] } | { extra: Extra });

/** Lays out the sections of a view: of a group, or without one of the index or a search. */
export function layOut(shown: SettingsSection[], group: GroupId | undefined, severalServers: boolean): Block[] {
  const order = displayOrder(severalServers).filter((id) => id !== 'server-chooser' || group === 'speech');
  if (severalServers && groupsWithChooserOnTop.includes(group)) order.unshift('server-chooser');

  const blocks: Block[] = [];
  for (const id of order) {
    const extra = extras.find((name) => name === id);
    const section = shown.find((one) => one.id === id);
    const last = blocks.at(-1);
    if (extra) blocks.push({ id, extra });
    else if (section?.to && last && 'links' in last) last.links.push(section);
    else if (section) blocks.push(section.to ? { id, links: [section] } : { id, section });
  }
  return blocks;
}
