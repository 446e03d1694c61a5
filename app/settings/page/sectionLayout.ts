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

/** The order on the page, before those that follow the choice of a server move below its chooser. */
const displayOrder = (severalServers: boolean) =>
  [
    ['this-device', 'text-size', 'full-screen', 'menu-order', 'messages', 'follow-along', 'black-by-itself', 'tips'],
    ['feedback', 'check-what-i-said', 'follow-lead', 'pictures', 'notifications', 'location'],
    ['speech-here', 'web-speech-here', 'when-busy', 'music-app'],
    severalServers ? ['voice'] : [],
    ['speech-default', 'thinking', 'speed-reset'],
    ['music-bed', 'music-mood', 'balance', 'about-you', 'trakt', 'stremio-addons', 'music-log', 'language'],
    severalServers ? [] : ['voice'],
    ['advanced', 'storage', 'server-address', 'connection-notes'],
    ['connect-assistant', 'default-agent', 'coding-agents', 'presets', 'prompts', 'models', 'projects'],
    ['contacts', 'mail', 'bridges', 'personas', 'devices', 'people-access', 'services', 'sign-ins'],
  ].flat();

/** Whether a group has settings of servers, among which the user can choose. */
export const hasChooser = (group: GroupId) => ['speech', 'music', 'chats', 'coding'].includes(group);

/** One card of the page. Rows that lead to other pages share a card when they follow one another. */
export type Block = { id: string } & ({ section: SettingsSection } | { links: SettingsSection[] } | { extra: Extra });

/** Lays out the sections of a view: of a group, or without one of the index or a search. */
export function layOut(shown: SettingsSection[], group: GroupId | undefined, severalServers: boolean): Block[] {
  const follows = (id: string) => shown.some((section) => section.id === id && section.followsChoice);
  let order = displayOrder(severalServers);
  if (severalServers && group && hasChooser(group)) {
    order = [...order.filter((id) => !follows(id)), 'server-chooser', ...order.filter(follows)];
  }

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
