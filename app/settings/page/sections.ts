import { AudioLines, Bell, Code, type LucideIcon, MessagesSquare, Music, Smartphone, SunMoon } from 'lucide-react';
import type { TextKey, Translate } from '~/i18n/runtime';
import { isRecord } from '~/lib/data/records';
import { searchFold, searchWords } from '~/lib/text';
import { advancedSections } from '~/settings/sections/advanced';
import { chatsSections } from '~/settings/sections/chats';
import { codingSections } from '~/settings/sections/coding';
import { deviceSections } from '~/settings/sections/device';
import { displaySections } from '~/settings/sections/display';
import { musicSections } from '~/settings/sections/music';
import { notificationsSections } from '~/settings/sections/notifications';
import { speechSections } from '~/settings/sections/speech';
import type { SectionFacts, SettingsSection } from './settingsData';

export interface SettingsGroup {
  id: string;
  label: TextKey;
  Icon: LucideIcon;
  sections: SettingsSection[];
  /** It has settings of servers, among which the user can choose. */
  hasChooser?: boolean;
}

/** The groups of the settings page, in the order of its index. */
export const settingsGroups: SettingsGroup[] = [
  { id: 'device', label: 'settings.groupDevice', Icon: Smartphone, sections: deviceSections },
  { id: 'display', label: 'settings.groupDisplay', Icon: SunMoon, sections: displaySections },
  { id: 'speech', label: 'settings.groupSpeech', Icon: AudioLines, sections: speechSections, hasChooser: true },
  { id: 'music', label: 'settings.groupMusic', Icon: Music, sections: musicSections, hasChooser: true },
  { id: 'notifications', label: 'settings.groupNotifications', Icon: Bell, sections: notificationsSections },
  { id: 'chats', label: 'settings.groupChats', Icon: MessagesSquare, sections: chatsSections, hasChooser: true },
  { id: 'coding', label: 'settings.groupCoding', Icon: Code, sections: codingSections, hasChooser: true },
];

/** Every section, in the order of a search. The advanced ones have no group: they stand on the index. */
export const settingsSections = [...settingsGroups.flatMap(({ sections }) => sections), ...advancedSections];

/** The labels in what a server describes, however deep. */
function labelsIn(described: unknown): string[] {
  if (!isRecord(described)) return [];
  return Object.entries(described).flatMap(([name, value]) => {
    if (typeof value !== 'string') return labelsIn(value);
    return ['label', 'name', 'hint'].includes(name) ? value : [];
  });
}

/** The sections whose texts hold every word of the query. */
export function matchSections(t: Translate, sections: SettingsSection[], query: string, facts?: SectionFacts) {
  const wanted = searchWords(query);
  return sections.filter(({ words, described }) => {
    const own = words.map((key) => t(key).replace(/\{\w+\}/g, ''));
    const text = searchFold([...own, ...labelsIn(facts && described?.(facts))].join(' '));
    return wanted.every((word) => text.includes(word));
  });
}

type ExtraId = 'server-chooser' | 'connection-notes';

/** One card of the page. Rows that lead to other pages share a card when they follow one another. */
type Block = { id: string } & ({ section: SettingsSection } | { links: SettingsSection[] } | { extra: ExtraId });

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

/** Lays out the sections of a view. What follows the chosen server stands below the chooser, if there is one. */
export function layOut(shown: SettingsSection[], withChooser: boolean): Block[] {
  const isBelowChooser = ({ followsChoice = false }: SettingsSection) => withChooser && followsChoice;
  const isPairing = ({ id }: SettingsSection) => id === 'this-device' || id === 'server-address';
  return [
    ...toBlocks(shown.filter(isPairing)),
    // How the last test or change of a pairing went.
    extra('connection-notes'),
    ...toBlocks(shown.filter((one) => !isPairing(one) && !isBelowChooser(one))),
    ...(withChooser ? [extra('server-chooser')] : []),
    ...toBlocks(shown.filter(isBelowChooser)),
  ];
}
