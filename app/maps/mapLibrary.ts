import { cachedByKey } from '~/lib/async/cachedByKey';

const library = cachedByKey(() => import('./renderer'));

/** Loads the map renderer for the first map, and shares it with all later ones. Fails when it can't be loaded. */
export const loadMapLibrary = () => library.get('renderer');
