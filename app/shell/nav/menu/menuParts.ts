import * as v from 'valibot';
import { validItems } from '~/lib/data/schema';
import { writeStored } from '~/lib/storage';
import { storedStore, useStore } from '~/lib/store';

// An older version remembered one of the parts by itself.
writeStored('mivora.chat.chatsPeek', '');

/** Whether each part of the menu is unfolded at first, and the name that is stored once it stands otherwise. */
const parts = {
  chats: [false, 'chats'],
  projects: [false, 'projects'],
  agents: [false, 'agents'],
  chat: [true, 'chatFolded'],
  media: [true, 'mediaFolded'],
} as const;

export type FoldablePart = keyof typeof parts;

const partNames = Object.values(parts).map(([, name]) => name);
const changedParts = storedStore('mivora.chat.menuOpen', validItems(v.picklist(partNames)), [], {
  read: (text) => text.split(','),
  write: (names) => names.join(','),
});

/** Whether a part of the menu is unfolded, and how to fold or unfold it. The device remembers it. */
export function useMenuPart(part: FoldablePart): [unfolded: boolean, toggle: () => void] {
  const [startsUnfolded, own] = parts[part];
  const isChanged = useStore(changedParts, (names) => names.includes(own));
  const toggle = () =>
    changedParts.set((names) => (isChanged ? names.filter((name) => name !== own) : [...names, own]));
  return [isChanged !== startsUnfolded, toggle];
}
