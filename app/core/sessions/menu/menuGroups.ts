import type { TextKey } from '~/i18n/runtime';

/** The groups of a thread's menu, each with its keys in order. The thread page adds keys of its own. */
const groups: { heading: TextKey; keys: string[] }[] = [
  { heading: 'thread.menuNotify', keys: ['quiet', 'mute', 'speech', 'mark-heard', 'mark-unheard'] },
  {
    heading: 'thread.menuOrganise',
    keys: [
      'top',
      'untop',
      'mark-unread',
      'mark-read',
      'archive',
      'unarchive',
      'exit-archive',
      'exit',
      'tags',
      'seal',
      'unseal',
      'remind',
      'rename',
      'move',
      'cancel-move',
    ],
  },
  {
    heading: 'thread.menuChat',
    keys: [
      'find',
      'group-info',
      'open-teams',
      'link',
      'share',
      'insert',
      'related',
      'bubble',
      'hand-to',
      'handoff',
      'continue-in',
      'continue-here',
      'issue',
      'select',
      'inview',
    ],
  },
];

const chatGroup = 2;
const lastOrder = 999;
const keysInFlatRow = 3;

export const actionGroupHeadings: readonly TextKey[] = groups.map(({ heading }) => heading);

/** Where a key stands: its group, and its place in it. */
export function actionGroupOrder(key: string): [group: number, order: number] {
  const group = groups.findIndex(({ keys }) => keys.includes(key));
  return group < 0 ? [chatGroup, lastOrder] : [group, groups[group]?.keys.indexOf(key) ?? lastOrder];
}

/** A key of a menu. Without a heading the menu is a flat one. */
interface MenuEntry {
  group: number;
  order: number;
  heading?: string;
}

/** The rows of a menu: one for each group with a heading, else three keys in each. */
export function arrangeMenuRows<E extends MenuEntry>(entries: E[]): E[][] {
  const rows: E[][] = [];
  for (const entry of [...entries].sort((one, other) => one.group - other.group || one.order - other.order)) {
    const row = rows.at(-1);
    const isFull = row?.[0]?.group !== entry.group || (!row[0].heading && row.length === keysInFlatRow);
    if (!row || isFull) rows.push([entry]);
    else row.push(entry);
  }
  return rows;
}
