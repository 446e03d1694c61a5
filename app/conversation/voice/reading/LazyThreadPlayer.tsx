import { lateModule, useLateModule } from '~/conversation/voice/lateModule';
import { useSpeech } from '~/speech/store/useSpeech';

const player = lateModule(() => import('./ThreadPlayer'));

/** The thread's player, which loads after the messages unless something is being read already. */
export function LazyThreadPlayer() {
  const isReading = useSpeech(({ now }) => Boolean(now?.live));
  const code = useLateModule(player, isReading);
  return code && <code.ThreadPlayer />;
}
