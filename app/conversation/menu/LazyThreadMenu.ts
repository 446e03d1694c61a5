import { lazyPart } from '~/lib/async/lazyPart';

/** Loads with the app's menu. */
export const LazyThreadMenu = lazyPart(async () => (await import('./ThreadMenu')).ThreadMenu);
