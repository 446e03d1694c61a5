import { useEffect } from 'react';
import * as v from 'valibot';
import { validItems } from '~/lib/data/schema';
import { writeStored } from '~/lib/storage';
import { storedStore, useStore } from '~/lib/store';

/** Per part: whether it starts unfolded, and the name stored when the user has changed that. */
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

/** Returns whether a part of the menu is unfolded, and a toggle. The choice is stored on the device. */
export function useMenuPart(part: FoldablePart): [unfolded: boolean, toggle: () => void] {
  const [startsUnfolded, own] = parts[part];
  const isChanged = useStore(changedParts, (names) => names.includes(own));
  // Removes the key in which an older version stored one of the parts.
  useEffect(() => writeStored('mivora.chat.chatsPeek', ''), []);
  const toggle = () =>
    changedParts.set((names) => (isChanged ? names.filter((name) => name !== own) : [...names, own]));
  return [isChanged !== startsUnfolded, toggle];
}
