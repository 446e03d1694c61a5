import * as v from 'valibot';
import { soundList } from '~/lib/schema';
import { writeStored } from '~/lib/storage';
import { storedStore, useStore } from '~/lib/store';

// An older version remembered one of the parts by itself.
writeStored('mivora.chat.chatsPeek', '');

/** The parts of the menu that differ from how it first stands: unfolded, or folded where the name says so. */
const partNames = ['chats', 'projects', 'agents', 'chatFolded', 'mediaFolded'] as const;
type MenuPart = (typeof partNames)[number];

const parts = storedStore('mivora.chat.menuOpen', soundList(v.picklist(partNames)), [], {
  read: (text) => text.split(','),
  write: (names) => names.join(','),
});

const startsUnfolded = { chats: false, projects: false, agents: false, chat: true, media: true };
const partOf = { chats: 'chats', projects: 'projects', agents: 'agents', chat: 'chatFolded', media: 'mediaFolded' };

export type FoldablePart = keyof typeof startsUnfolded;

/** Whether a part of the menu is unfolded, and how to fold or unfold it. The device remembers it. */
export function useMenuPart(part: FoldablePart): [unfolded: boolean, toggle: () => void] {
  const name = partOf[part] as MenuPart;
  const isListed = useStore(parts, (names) => names.includes(name));
  const toggle = () => parts.set((names) => (isListed ? names.filter((other) => other !== name) : [...names, name]));
  return [isListed !== startsUnfolded[part], toggle];
}
