import { type LazyPart, lazyPart } from '~/lib/async/lazyPart';
import { usePartLater } from '~/shell/start/firstContent';
import { useSpeech } from '~/speech/store/useSpeech';

/** A page's player, which loads after the page's content unless something is being read already. */
export function PlayerLater({ player: Player }: { player: LazyPart<object> }) {
  const isReading = useSpeech(({ now }) => Boolean(now?.live));
  return usePartLater(Player, isReading) && <Player />;
}

const Controls = lazyPart(async () => (await import('./SpeechControls')).SpeechControls);
export const LazySpeechControls = () => <PlayerLater player={Controls} />;
