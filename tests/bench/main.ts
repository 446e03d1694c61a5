/*
 * Puts the page's measurements on window.bench, where a script outside the modules can call them
 * by name. Nothing is measured on loading: a measurement starts when its function is called. The
 * stylesheet comes along because the layouts that are timed depend on it.
 */
import '~/shell/ui/styles.css';
import type { Figure } from './figures';
import { shellCorner } from './lists/corner';
import { libraryKey } from './lists/libraryKey';
import { listChange, listOpen } from './lists/list';
import { shellMenu } from './lists/menu';
import { coreMerge } from './lists/merge';
import { coreStore } from './lists/store';
import { composerKey } from './thread/composerKey';
import { threadFold } from './thread/fold';
import { replyWord } from './thread/longReply';
import { threadOpen } from './thread/open';
import { shellPaths } from './thread/paths';
import { speechStep } from './thread/speechStep';
import { threadWord } from './thread/word';

declare global {
  interface Window {
    /** Every measurement that runs in the page, one after the other. */
    bench: Record<string, () => Promise<Figure[]>>;
  }
}

// The shorthand makes an import's name the key that callers use.
window.bench = {
  threadWord,
  replyWord,
  threadOpen,
  threadFold,
  speechStep,
  coreMerge,
  coreStore,
  shellMenu,
  shellCorner,
  shellPaths,
  listOpen,
  listChange,
  composerKey,
  libraryKey,
};
