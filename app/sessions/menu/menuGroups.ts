import type { TextKey } from '~/i18n/runtime';

/** The groups of a thread's menu, each with its entries in order. The thread page adds its own. */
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

export const actionGroupHeadings: readonly TextKey[] = groups.map(({ heading }) => heading);

/** An entry's group and its position in it. */
export function actionGroupOrder(key: string): [group: number, order: number] {
  const group = groups.findIndex(({ keys }) => keys.includes(key));
  return group < 0 ? [chatGroup, lastOrder] : [group, groups[group]?.keys.indexOf(key) ?? lastOrder];
}
