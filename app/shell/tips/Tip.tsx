import { lazyPart } from '~/lib/async/lazyPart';

/** What explains something the first few times. `useTip` tells when. */
export const Tip = lazyPart(async () => (await import('./TipBubble')).TipBubble);
