import { ChevronDown, ChevronRight } from 'lucide-react';
import { useEffect } from 'react';
import * as v from 'valibot';
import { useTranslate } from '~/i18n/runtime';
import { validItems } from '~/lib/data/fields';
import { writeStored } from '~/lib/storage';
import { storedStore, useStore } from '~/lib/store';
import { type Section, SectionLabel } from '~/shell/nav/sections';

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

interface FoldKeyProps {
  /** The name of the section that it folds. */
  name: string;
  unfolded: boolean;
  onToggle: () => void;
  testId?: string;
}

export function FoldKey({ name, unfolded, onToggle, testId }: FoldKeyProps) {
  const t = useTranslate();
  const label = t(unfolded ? 'nav.fold' : 'nav.unfold', { name });
  return (
    <button
      type="button"
      className="icon-key menu-fold"
      data-testid={testId}
      title={label}
      aria-label={label}
      aria-expanded={unfolded}
      onClick={onToggle}
    >
      {unfolded ? <ChevronDown size="1em" aria-hidden /> : <ChevronRight size="1em" aria-hidden />}
    </button>
  );
}

interface SectionTabProps {
  section: Section;
  current?: Section;
  onPick: () => void;
}

/** A section's row in the menu. */
export const SectionTab = ({ section, current, onPick }: SectionTabProps) => (
  <button
    type="button"
    className={section === current ? 'menu-tab on' : 'menu-tab'}
    aria-current={section === current ? 'page' : undefined}
    onClick={onPick}
  >
    <SectionLabel section={section} />
  </button>
);
