import * as v from 'valibot';
import { storedStore, textForm } from '~/lib/store';
import { type ThreadSort, threadSorts } from './listItems';

/** How the list of threads is sorted. */
export const threadSort = storedStore<ThreadSort>('mivora.chat.threadSort', v.picklist(threadSorts), 'smart', textForm);

const isOpen = (fallback: boolean) => ({
  read: (text: string) => (fallback ? text !== '0' : text === '1'),
  write: (open: boolean) => (open ? '1' : '0'),
});

/** Whether the list of threads shows its strip of projects. */
export const projectStripOpen = storedStore('mivora.chat.projectStripOpen', v.boolean(), false, isOpen(false));
/** Whether the thread page shows its header. */
export const threadHeaderOpen = storedStore('mivora.chat.threadHeaderOpen', v.boolean(), true, isOpen(true));
