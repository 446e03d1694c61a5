import * as v from 'valibot';
import { storedFlag, textCodec, windowStore } from '~/lib/store';
import { type ThreadSort, threadSorts } from './listItems';

/** How the list of threads is sorted. */
export const threadSort = windowStore<ThreadSort>(
  'mivora.chat.threadSort',
  v.picklist(threadSorts),
  'smart',
  textCodec,
);

/** Whether the list of threads shows its strip of projects. */
export const projectStripOpen = storedFlag('mivora.chat.projectStripOpen');
