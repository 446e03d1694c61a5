import '~/shell/ui/styles.css';
import { composerKey } from './composerKey';
import { shellCorner } from './corner';
import type { Figure } from './figures';
import { threadFold } from './fold';
import { libraryKey } from './libraryKey';
import { listChange, listOpen } from './list';
import { shellMenu } from './menu';
import { coreMerge } from './merge';
import { threadOpen } from './open';
import { shellPaths } from './paths';
import { speechStep } from './speechStep';
import { coreStore } from './store';
import { threadWord } from './word';

declare global {
  interface Window {
    /** Every measurement that runs in the page, one after the other. */
    bench: Record<string, () => Promise<Figure[]>>;
  }
}

window.bench = {
  threadWord,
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
