import { lazyPart, loadWithTexts } from '~/lib/async/lazyPart';
import { useIdlePreload } from '~/shell/start/firstContent';
import { LazyQuestionForm } from './questions/ApprovalCard';

// The pieces of a thread view that can wait until its messages show.
export const LazyChipMenu = lazyPart(async () => (await import('./suggestions/ChipMenu')).ChipMenu);
export const LazyForwardSheet = lazyPart(async () => (await import('./reactions/ForwardSheet')).ForwardSheet);
export const LazyPatternPanel = lazyPart(async () => (await import('./reactions/PatternPanel')).PatternPanel);
export const LazyReactSheet = lazyPart(async () => (await import('./reactions/ReactSheet')).ReactSheet);
export const LazyReadOnScreen = lazyPart(async () => (await import('./voice/marks/ReadOnScreen')).ReadOnScreen);
export const LazyReplyMenu = lazyPart(async () => (await import('./rows/keys/ReplyMenu')).ReplyMenu);
export const LazySentChip = lazyPart(async () => (await import('./suggestions/SentChip')).SentChip);
export const LazyTidyCard = lazyPart(async () => (await import('./tidy/TidyCard')).TidyCard);
export const LazyWaitMark = lazyPart(async () => (await import('./rows/WaitMark')).WaitMark);

export const loadActionRunner = () => loadWithTexts(() => import('./suggestions/runReplyAction'));

const loadCommonParts = () =>
  Promise.all([
    ...[LazyQuestionForm, LazyChipMenu, LazyReactSheet, LazyReplyMenu, LazySentChip, LazyTidyCard, LazyWaitMark].map(
      ({ load }) => load(),
    ),
    // In Safari, an action can open a file only if its code is there.
    loadActionRunner(),
  ]);

/** Fetches the most used pieces once the messages show and the page is idle, so that they open at once. */
export const usePreloadedParts = () => useIdlePreload(loadCommonParts);
