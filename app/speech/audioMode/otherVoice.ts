import { isSpeaking, speechState } from '~/core/speech/speechState';
import { onReadingHere, readsHere } from '~/speech/output/readsHere';
import { speech } from '~/speech/store/speech';

/**
 * Pauses the reply that this device reads aloud, and any that begins until the returned function is called. They stay in
 * the player, and go on then. If the page ends before, the user finds them paused there.
 */
export function keepRepliesPaused(): () => void {
  let answeredAt = -1;
  let stopped = false;
  let hasPaused = false;

  async function pauseOwn(): Promise<void> {
    const isWanted = () => !stopped && isSpeaking();
    if (!isWanted() || !(await readsHere()) || !isWanted()) return;
    hasPaused = true;
    speech.setPaused(true);
  }

  /** Looks once at each answer of the server, so that a pause that failed is tried again, but not at once. */
  function onAnswer(): void {
    const { nowAskedAt } = speechState.get();
    if (nowAskedAt === answeredAt) return;
    answeredAt = nowAskedAt;
    void pauseOwn();
  }

  onAnswer();
  const unsubscribe = speechState.subscribe(onAnswer);
  // The server's record may not show the reply yet.
  const stopListening = onReadingHere(() => {
    speech.wake();
    void pauseOwn();
  });
  return () => {
    stopped = true;
    unsubscribe();
    stopListening();
    const { now } = speechState.get();
    if (hasPaused && now?.live && now.paused) speech.setPaused(false, { server: now.server });
  };
}
