import { speechState } from '~/core/speech/speechState';
import { knownTimeline, loadTimeline, type ReplyBeingRead, replyKey } from '~/core/thread/spoken/publishedTimelines';
import { type SentencePlace, sentenceNear } from '~/core/thread/spoken/sentenceTimeline';
import { createStore, derivedStore, useStore } from '~/lib/store';

/** How long a confirmed jump stays shown when no newer speech record arrives. */
const sentenceDragHoldMs = 6_000;
/** A drag whose release never came is given up after this time. */
const longestDragMs = 60_000;

/** The sentence under the finger on a seek line. */
export interface SentenceDrag extends SentencePlace {
  /** The reply on which it began. It counts for no other. */
  reply: string;
  session: string | null;
  /** "sent" from the release until the speech record has caught up. */
  phase: 'drag' | 'sent';
  /** When the finger has moved last, in ms, or was lifted. */
  at: number;
  /** When the server has confirmed the jump, in ms. */
  confirmedAt?: number;
}

const drag = createStore<SentenceDrag | null>(null);
let stopWatching: (() => void) | undefined;

/** Another reply may have begun while the finger is still down. */
const shown = derivedStore([drag, speechState], () => {
  const held = drag.get();
  return held?.reply === replyKey(speechState.get().now) ? held : null;
});

export const sentenceDrag = drag.get;
export const useSentenceDrag = () => useStore(shown);
export const useIsDraggingSentence = () => useStore(drag, (held) => held?.phase === 'drag');
export const cancelSentenceDrag = () => setSentenceDrag(null);

/** Ends a drag that has waited too long. */
function watch({ phase, at, confirmedAt = 0 }: SentenceDrag): () => void {
  const end = phase === 'drag' ? at + longestDragMs : confirmedAt && confirmedAt + sentenceDragHoldMs;
  const timer = end ? setTimeout(cancelSentenceDrag, end - Date.now()) : undefined;
  const unsubscribe = speechState.subscribe(settleSentenceDrag);
  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
}

export function setSentenceDrag(value: SentenceDrag | null): void {
  stopWatching?.();
  stopWatching = value ? watch(value) : undefined;
  drag.set(value);
  settleSentenceDrag();
}

/** Lets go of a released drag once another reply is read, or a speech record that was asked for after its jump has arrived. */
function settleSentenceDrag(): void {
  const held = drag.get();
  if (held?.phase !== 'sent') return;
  const { now, nowAskedAt } = speechState.get();
  if (held.reply !== replyKey(now) || (held.confirmedAt && nowAskedAt > held.confirmedAt)) cancelSentenceDrag();
}

/** Whether the finger went down while another reply was read. */
function isFromBefore(now: ReplyBeingRead): boolean {
  const held = drag.get();
  return held?.phase === 'drag' && held.reply !== replyKey(now);
}

const dragAt = (now: ReplyBeingRead, pos: number, phase: SentenceDrag['phase']): SentenceDrag => ({
  ...sentenceNear(knownTimeline(now), pos),
  reply: replyKey(now),
  session: now?.session || null,
  phase,
  at: Date.now(),
});

/** A move of the drag to a position in seconds. */
export function dragSentence(now: ReplyBeingRead, pos: number): void {
  if (isFromBefore(now)) return;
  const moved = dragAt(now, pos, 'drag');
  setSentenceDrag(moved);
  if (knownTimeline(now)) return;
  void loadTimeline(now).then((loaded) => {
    if (loaded && drag.get() === moved) setSentenceDrag({ ...moved, ...sentenceNear(loaded, pos) });
  });
}

/** The release: jumps to the nearest sentence and keeps showing it meanwhile. Resolves to whether the jump worked. */
export async function endSentenceDrag(
  now: ReplyBeingRead,
  pos: number,
  jump: (sentence: number) => Promise<boolean>,
): Promise<boolean> {
  if (isFromBefore(now)) {
    cancelSentenceDrag();
    return false;
  }
  const released = dragAt(now, pos, 'sent');
  setSentenceDrag(released);
  const place = sentenceNear(await loadTimeline(now), pos);
  // The reply has ended meanwhile, or another drag has begun.
  if (drag.get() !== released) return false;
  const held = { ...released, ...place };
  setSentenceDrag(held);
  const jumped = held.sentence >= 0 && (await jump(held.sentence).catch(() => false));
  if (drag.get() === held) setSentenceDrag(jumped ? { ...held, confirmedAt: Date.now() } : null);
  return jumped;
}
