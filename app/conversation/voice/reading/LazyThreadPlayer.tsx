import { lazyPart } from '~/lib/async/lazyPart';
import { usePartLater } from '~/shell/start/firstContent';
import { useSpeech } from '~/speech/store/useSpeech';

const Player = lazyPart(async () => (await import('./ThreadPlayer')).ThreadPlayer);

/** The thread's player, which loads after the messages unless something is being read already. */
export function LazyThreadPlayer() {
  const isReading = useSpeech(({ now }) => Boolean(now?.live));
  return usePartLater(Player, isReading) && <Player />;
}
