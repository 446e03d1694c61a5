import { useEffect, useEffectEvent, useState } from 'react';
import { fetchSentences } from '~/core/api/speech/speech';
import { serverOf } from '~/core/net/routing/threadServers';
import { mergedStore } from '~/core/servers/serverStore';
import { useSpokenSentence } from '~/core/thread/spoken/publishedTimelines';
import type { SentenceTimeline } from '~/core/thread/spoken/sentenceTimeline';
import type { Id } from '~/lib/data/fields';
import { useSentenceDrag } from '~/speech/follow/sentenceDrag';
import { speech } from '~/speech/store/speech';

const requests = mergedStore<ReadonlyMap<string, Promise<string[]>>>(new Map());

/** The sentences of a thread's spoken reply. They are fetched once; only a failure is not kept. */
export function messageSentences(session: string, id: Id): Promise<string[]> {
  // The id means another reply on any server but the thread's own.
  const server = serverOf(session);
  const key = `${server} ${id}`;
  const known = requests.get().get(key);
  if (known) return known;
  const request = fetchSentences(id, server).then(({ sentences }) => sentences);
  requests.set((all) => new Map(all).set(key, request));
  request.catch(() => requests.set((all) => new Map([...all].filter(([other]) => other !== key))));
  return request;
}

const longestJumpMs = 6_000;
/** The voice may be this many sentences past a jump's target when the new clock arrives. */
const overshoot = 3;

/** A jump that the clock doesn't show yet. */
interface PendingJump {
  index: number;
  /** A clock that was told since then, in ms, may show it: since the press, or since the server has confirmed it. */
  since: number;
  /** The sentence that was read as the user pressed. Until the server has confirmed the jump, the voice may go on from there. */
  from?: number;
}

function hasArrived(jump: PendingJump, { anchorMs, uplinkS = 0 }: SentenceTimeline, spoken: number): boolean {
  const { index, since, from } = jump;
  // The clock was set back by the time that it is thought to have travelled.
  const isNew = anchorMs + uplinkS * 1_000 >= since;
  // The voice also comes to the next sentence by itself.
  const hasJumped = from === undefined || spoken < from || index > from + 1;
  return isNew && hasJumped && spoken >= index && spoken <= index + overshoot;
}

/** The sentence to highlight: the one being dragged to, else the one jumped to, else the one being spoken. */
export function useShownSentence(session: string, clock: SentenceTimeline) {
  const spoken = useSpokenSentence(session);
  const anyDrag = useSentenceDrag();
  const drag = anyDrag?.session === session && anyDrag.sentence >= 0 ? anyDrag : null;
  const [jump, setJump] = useState<PendingJump>();
  const [takenDrag, setTakenDrag] = useState(drag);
  if (drag?.confirmedAt && drag !== takenDrag) {
    setTakenDrag(drag);
    setJump({ index: drag.sentence, since: drag.at });
  } else if (jump && hasArrived(jump, clock, spoken)) setJump(undefined);

  useEffect(() => {
    if (!jump) return;
    const timer = setTimeout(() => setJump(undefined), longestJumpMs);
    return () => clearTimeout(timer);
  }, [jump]);

  const trace = useEffectEvent(async (index: number) => {
    const now = Date.now();
    const { traceFollow } = await import('./followTrace');
    traceFollow(session, clock, now, index);
  });
  useEffect(() => {
    if (spoken >= 0) trace(spoken).catch(() => {});
  }, [spoken]);

  const jumpTo = async (index: number) => {
    const started = { index, since: Date.now(), from: spoken };
    setJump(started);
    const outcome = (await speech.gotoSentence(session, index)) ? { index, since: Date.now() } : undefined;
    setJump((now) => (now === started ? outcome : now));
  };
  return { shown: drag?.sentence ?? jump?.index ?? spoken, jumpTo };
}
