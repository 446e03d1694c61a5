import type { TextKey } from '~/i18n/runtime';
import type { ThreadAction } from './threadActions';

/** How an action travels to the network of a bridged chat. */
export const shareHowLabels = {
  both: 'thread.shareBoth',
  to_network: 'thread.shareTo',
  from_network: 'thread.shareFrom',
  none: 'thread.shareNone',
} as const satisfies Record<string, TextKey>;

type ShareHow = keyof typeof shareHowLabels;

/** A chat's network, and what it shares. */
export interface Shares {
  name: string;
  caps: Readonly<Record<string, string | undefined>>;
}

const capabilities: Partial<Record<string, string>> = {
  mute: 'mute',
  top: 'pin',
  untop: 'pin',
  archive: 'archive',
  unarchive: 'archive',
  'mark-unread': 'mark_unread',
  'mark-read': 'mark_unread',
} satisfies Partial<Record<ThreadAction, string>>;

/** How an action on a chat reaches its network; nothing where that is no question. */
export function shareMarkFor(action: string, shares?: Shares | null): { how: ShareHow; label: TextKey } | undefined {
  const how = shares?.caps[capabilities[action] ?? ''];
  return how && Object.hasOwn(shareHowLabels, how)
    ? { how: how as ShareHow, label: shareHowLabels[how as ShareHow] }
    : undefined;
}
