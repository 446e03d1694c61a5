import type { NetworkCaps } from '~/core/phone/companion/networkCaps';
import type { TextKey } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import type { ThreadAction } from './threadActions';

/** The text for each direction in which an action syncs with a bridged chat's network. */
export const shareHowLabels = {
  both: 'thread.shareBoth',
  to_network: 'thread.shareTo',
  from_network: 'thread.shareFrom',
  none: 'thread.shareNone',
} as const satisfies Record<string, TextKey>;

const capabilities = {
  mute: 'mute',
  top: 'pin',
  untop: 'pin',
  archive: 'archive',
  unarchive: 'archive',
  'mark-unread': 'mark_unread',
  'mark-read': 'mark_unread',
} as const satisfies Partial<Record<ThreadAction, keyof NetworkCaps['caps']>>;

/** How an action on a chat syncs to its network; undefined if not applicable. */
export function shareMarkFor(action: string, network?: NetworkCaps | null) {
  const capability = own<keyof NetworkCaps['caps']>(capabilities, action);
  const how = capability && network?.caps[capability];
  return how && { how, label: shareHowLabels[how] };
}
