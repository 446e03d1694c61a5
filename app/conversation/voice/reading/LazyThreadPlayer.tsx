/*
 * Imports the thread's player dynamically, and leaves its display to `PlayerLater`.
 */
import { lazyPart } from '~/lib/async/lazyPart';
import { PlayerLater } from '~/speech/player/LazySpeechControls';

const Player = lazyPart(async () => (await import('./ThreadPlayer')).ThreadPlayer);
export const LazyThreadPlayer = () => <PlayerLater player={Player} />;
