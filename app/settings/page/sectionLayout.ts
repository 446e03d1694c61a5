import { searchFold, searchWords } from '~/core/search/matchWords';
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

/** Whether a group has settings of servers, among which the user can choose. */
export const hasChooser = (group: GroupId) => ['speech', 'music', 'chats', 'coding'].includes(group);

type ExtraId = 'server-chooser' | 'connection-notes';

/** One card of the page. Rows that lead to other pages share a card when they follow one another. */
export type Block = { id: string } & ({ section: SettingsSection } | { links: SettingsSection[] } | { extra: ExtraId });

const extra = (id: ExtraId): Block => ({ id, extra: id });

function toBlocks(sections: SettingsSection[]): Block[] {
  const blocks: Block[] = [];
  for (const section of sections) {
    const { id, to } = section;
    const last = blocks.at(-1);
    if (to && last && 'links' in last) last.links.push(section);
    else blocks.push(to ? { id, links: [section] } : { id, section });
  }
  return blocks;
}

/** Lays out the sections of a view: of a group, or without one of the index or a search. */
export function layOut(shown: SettingsSection[], group: GroupId | undefined, severalServers: boolean): Block[] {
  const choosesServer = severalServers && group !== undefined && hasChooser(group);
  const isBelowChooser = ({ followsChoice = false }: SettingsSection) => choosesServer && followsChoice;
  const isPairing = ({ id }: SettingsSection) => id === 'this-device' || id === 'server-address';
  return [
    ...toBlocks(shown.filter(isPairing)),
    // How the last test or change of a pairing went.
    extra('connection-notes'),
    ...toBlocks(shown.filter((one) => !isPairing(one) && !isBelowChooser(one))),
    ...(choosesServer ? [extra('server-chooser')] : []),
    ...toBlocks(shown.filter(isBelowChooser)),
  ];
}
