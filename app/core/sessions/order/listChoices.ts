import * as v from 'valibot';
import { storedFlag, storedStore, textCodec } from '~/lib/store';
import { type ThreadSort, threadSorts } from './listItems';

/** How the list of threads is sorted. */
export const threadSort = storedStore<ThreadSort>(
  'mivora.chat.threadSort',
  v.picklist(threadSorts),
  'smart',
  textCodec,
);

/** Whether the list of threads shows its strip of projects. */
export const projectStripOpen = storedFlag('mivora.chat.projectStripOpen');
