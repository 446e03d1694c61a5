import * as v from 'valibot';
import { pageId, whenPageEnds } from '~/core/device/livePages';
import { isSpeaking, speechState } from '~/core/speech/speechState';
import { storedStore } from '~/lib/store';
import { onReadingHere, readsHere } from '~/speech/output/readsHere';
import { speech } from '~/speech/store/speech';

const nothing = { page: '', at: 0, reply: 0 };

/** For which page a reply is paused, since when in ms, and the time of that reply. It outlives the page. */
const pausedFor = storedStore(
  'mivora.speechPausedFor',
  v.object({ page: v.string(), at: v.number(), reply: v.number() }),
  nothing,
);

const timeOfReply = () => speechState.get().now?.turn?.at ?? 0;

let stopResuming = () => {};

/** Lets the reply go on that is paused for a page. Just after a start, the player may need a few tries. */
function resumeFor(page: string): void {
  let triedAt = -1;
  function look(): void {
    const { now, nowAskedAt } = speechState.get();
    const paused = pausedFor.get();
    if (!now) return;
    if (paused.page !== page) stopResuming();
    // From now on, a pause is the user's.
    else if (!now.live || !now.paused || timeOfReply() !== paused.reply) pausedFor.set(nothing);
    else if (nowAskedAt !== triedAt) {
      triedAt = nowAskedAt;
      speech.setPaused(false, { server: now.server });
    }
  }
  stopResuming();
  look();
  stopResuming = speechState.subscribe(look);
}

/**
 * Pauses the reply that this device reads aloud, and any that begins until the returned function is called. They stay in
 * the player, and go on then.
 */
export function keepRepliesPaused(): () => void {
  let answeredAt = -1;
  let stopped = false;

  async function pauseOwn(): Promise<void> {
    const isWanted = () => !stopped && isSpeaking();
    if (!isWanted() || !(await readsHere()) || !isWanted()) return;
    pausedFor.set({ page: pageId(), at: Date.now(), reply: timeOfReply() });
    speech.setPaused(true);
  }

  /** Looks once at each answer of the server, so that a pause that failed is tried again, but not at once. */
  function onAnswer(): void {
    const { nowAskedAt } = speechState.get();
    if (nowAskedAt === answeredAt) return;
    answeredAt = nowAskedAt;
    void pauseOwn();
  }

  stopResuming();
  // The page may have reloaded while a reply was paused.
  pausedFor.set((paused) => (paused.page ? { ...paused, page: pageId() } : paused));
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
    resumeFor(pageId());
  };
}

/** Lets a reply go on that is paused for a page which has ended meanwhile. Returns a function that stops this. */
export function resumeForEndedPages(): () => void {
  const watch = () => {
    const { page, at } = pausedFor.get();
    if (page && page !== pageId()) whenPageEnds(page, at, () => resumeFor(page));
  };
  watch();
  return pausedFor.subscribe(watch);
}
