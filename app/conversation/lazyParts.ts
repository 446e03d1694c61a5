import { lazyPart } from '~/lib/async/lazyPart';
import { useIdlePreload } from '~/shell/start/firstContent';
import { QuestionForm } from './questions/lazyQuestionForm';

// The pieces of a thread view that appear only after the user has done something.
export const ChipMenu = lazyPart(async () => (await import('./suggestions/patterns/ChipMenu')).ChipMenu);
export const ForwardSheet = lazyPart(async () => (await import('./forward/ForwardSheet')).ForwardSheet);
export const PatternPanel = lazyPart(async () => (await import('./reactions/PatternPanel')).PatternPanel);
export const ReactSheet = lazyPart(async () => (await import('./reactions/ReactSheet')).ReactSheet);
export const ReplyMenu = lazyPart(async () => (await import('./rows/keys/ReplyMenu')).ReplyMenu);
export const SentChip = lazyPart(async () => (await import('./suggestions/SentChip')).SentChip);
export const TidyCard = lazyPart(async () => (await import('./tidy/TidyCard')).TidyCard);

const loadCommonParts = () =>
  Promise.all([QuestionForm, ChipMenu, ReactSheet, ReplyMenu, SentChip, TidyCard].map(({ load }) => load()));

/** Fetches the most used pieces once the messages show and the page is idle, so that they open at once. */
export const usePreloadedParts = () => useIdlePreload(loadCommonParts);
