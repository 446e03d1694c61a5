import { lazyPart } from '~/lib/async/lazyPart';
import { useIdlePreload } from '~/shell/start/firstContent';

export const LazyMainBar = lazyPart(async () => (await import('./bar/MainBar')).MainBar);
export const LazyReplayStrip = lazyPart(async () => (await import('./bar/ReplayStrip')).ReplayStrip);
export const LazyMiniChips = lazyPart(async () => (await import('./chips/MiniChips')).MiniChips);
export const LazyNativePlayerCard = lazyPart(async () => (await import('./bar/NativePlayerCard')).NativePlayerCard);
export const LazyListenBar = lazyPart(async () => (await import('~/speech/sheet/listen/ListenBar')).ListenBar);
export const LazySpeechSheet = lazyPart(async () => (await import('~/speech/sheet/SpeechSheet')).SpeechSheet);

const loadBar = () => Promise.all([LazyMainBar.load(), LazyReplayStrip.load()]);
const loadBarAndSheet = () => Promise.all([loadBar(), LazySpeechSheet.load()]);

/** While the page is idle, fetches the bar, so that a reply shows at once; and once that shows, its sheet. */
export const usePreloadedPlayer = (barShown: boolean) => useIdlePreload(barShown ? loadBarAndSheet : loadBar);
