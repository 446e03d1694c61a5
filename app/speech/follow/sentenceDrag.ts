import { knownTimeline, loadTimeline, type ReplyBeingRead } from '~/core/thread/spoken/publishedTimelines';
import { type SentencePlace, sentenceNear } from '~/core/thread/spoken/sentenceTimeline';
import { createStore, useStore } from '~/lib/store';
import { speech } from '~/speech/store/speech';

/** How long a confirmed jump stays shown when no newer speech record arrives. */
const sentenceDragHoldMs = 6_000;
/** A drag whose release never came is given up after this time. */
const longestDragMs = 60_000;

/** The sentence under the finger on a seek line. */
export interface SentenceDrag extends SentencePlace {
  session: string | null;
  /** "sent" from the release until the speech record has caught up. */
  phase: 'drag' | 'sent';
  /** In ms: the last move while dragging; then 0 until the jump has succeeded, and the time of that. */
  at: number;
}

const drag = createStore<SentenceDrag | null>(null);
let stopWatching: (() => void) | undefined;

export const sentenceDrag = drag.get;
export const useSentenceDrag = () => useStore(drag);
export const useIsDraggingSentence = () => useStore(drag, (held) => held?.phase === 'drag');
export const cancelSentenceDrag = () => setSentenceDrag(null);

/** Ends a drag that has waited too long, and a confirmed jump as soon as the speech record shows it. */
function watch({ phase, at }: SentenceDrag): () => void {
  const lifeMs = phase === 'drag' ? longestDragMs : sentenceDragHoldMs;
  const timer = setTimeout(cancelSentenceDrag, at + lifeMs - Date.now());
  const unsubscribe = speech.state.subscribe(() => settleSentenceDrag(speech.state.get().nowAskedAt));
  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
}

export function setSentenceDrag(value: SentenceDrag | null): void {
  stopWatching?.();
  stopWatching = value?.at ? watch(value) : undefined;
  drag.set(value);
}

/** Lets go of a confirmed jump once a speech record that was asked for after it has arrived. */
function settleSentenceDrag(askedAt: number): void {
  const held = drag.get();
  if (held?.phase === 'sent' && askedAt > held.at) cancelSentenceDrag();
}

/** A move of the drag to a position in seconds. */
export function dragSentence(now: ReplyBeingRead, pos: number): void {
  const timeline = knownTimeline(now);
  const moved: SentenceDrag = {
    ...sentenceNear(timeline, pos),
    session: now?.session || null,
    phase: 'drag',
    at: Date.now(),
  };
  setSentenceDrag(moved);
  if (timeline) return;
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
  const place = sentenceNear(await loadTimeline(now), pos);
  if (place.sentence < 0) {
    cancelSentenceDrag();
    return false;
  }
  const held: SentenceDrag = { ...place, session: now?.session || null, phase: 'sent', at: 0 };
  setSentenceDrag(held);
  const jumped = await jump(place.sentence).catch(() => false);
  if (drag.get() === held) setSentenceDrag(jumped ? { ...held, at: Date.now() } : null);
  return jumped;
}
