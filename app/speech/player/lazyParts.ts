import { lazyPart } from '~/lib/async/lazyPart';
import { useIdlePreload } from '~/shell/start/firstContent';

export const MainBar = lazyPart(async () => (await import('./bar/MainBar')).MainBar);
export const ReplayStrip = lazyPart(async () => (await import('./bar/ReplayStrip')).ReplayStrip);
export const MiniChips = lazyPart(async () => (await import('./chips/MiniChips')).MiniChips);
export const NativePlayerCard = lazyPart(async () => (await import('./bar/NativePlayerCard')).NativePlayerCard);
export const ListenBar = lazyPart(async () => (await import('~/speech/sheet/listen/ListenBar')).ListenBar);
export const SpeechSheet = lazyPart(async () => (await import('~/speech/sheet/SpeechSheet')).SpeechSheet);

const loadBar = () => Promise.all([MainBar.load(), ReplayStrip.load()]);
const loadBarAndSheet = () => Promise.all([loadBar(), SpeechSheet.load()]);

/** While the page is idle, fetches the bar, so that a reply shows at once; and once that shows, its sheet. */
export const usePreloadedPlayer = (barShown: boolean) => useIdlePreload(barShown ? loadBarAndSheet : loadBar);
