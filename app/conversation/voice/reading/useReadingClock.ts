import { useEffect, useRef } from 'react';
import { serverOf } from '~/core/net/routing/threadServers';
import { usePublishedTimeline } from '~/core/thread/spoken/publishedTimelines';
import {
  delayTimeline,
  isSpokenTurn,
  messageTimeline,
  type SentenceTimeline,
} from '~/core/thread/spoken/sentenceTimeline';
import type { ThreadLive } from '~/core/thread/useThreadLive';
import { steadyNow } from '~/lib/time';
import { useElapsedSkew } from '~/speech/follow/useElapsedSkew';
import { usePausePress } from '~/speech/follow/usePausePress';
import { followSpeech } from '~/speech/store/speech';
import { useSpeech, useSpeechActions } from '~/speech/store/useSpeech';
import { isForPage, isSpeechHere } from './speechFacts';

const mostTurnLoads = 2;
const turnLoadGapMs = 4_000;

/** The reply being read in a thread, and where the voice is in it. */
export interface ReadingClock {
  live: SentenceTimeline | null;
  liveId: string | null;
}

/** The clock of a reply for which the stream sends none, such as a replay, from the player's own position. */
function useSpokenClock(session: string, { messages, live }: ThreadLive): ReadingClock {
  const now = useSpeech((state) => (!live && isForPage(state.now, session) ? state.now : null));
  const message = now && messages.findLast((candidate) => isSpokenTurn(candidate, now));
  const askedAt = useSpeech((state) => (message && !now.paused ? state.nowAskedAt : 0));
  // After a press, the player's position is still the one that it had before.
  const estimated = useSpeech(({ pausePress }) => pausePress !== null);
  const timeline = message ? messageTimeline(message, now, askedAt) : null;
  const clock = timeline && { ...timeline, estimated };
  return { live: clock, liveId: clock && message ? message.id : null };
}

/** Loads the reply being read when it is not among the loaded messages, or came without its timing. */
function useTurnLoad(session: string, { thread, loaded, stale }: ThreadLive, hasClock: boolean): void {
  const isMissing = !hasClock && loaded && !stale;
  const now = useSpeech((state) => (isMissing && isSpeechHere(state.now, session) ? state.now : null));
  const last = useRef({ key: '', tries: 0, at: 0 });
  useEffect(() => {
    if (!now?.turn) return;
    const key = `${now.turn.id ?? ''}|${now.turn.at}`;
    const { tries, at } = last.current.key === key ? last.current : { tries: 0, at: 0 };
    if (tries >= mostTurnLoads || steadyNow() - at < turnLoadGapMs) return;
    last.current = { key, tries: tries + 1, at: steadyNow() };
    void thread.history.loadTurn(now.turn);
  }, [thread, now]);
}

/** Works out the clock of the reply being read. `resync` measures it against the player afresh. */
export function useReadingClock(session: string, live: ThreadLive): ReadingClock & { resync: () => void } {
  const { thread } = live;
  const { onSettled, refresh } = useSpeechActions();
  useEffect(() => onSettled(() => thread.refresh()), [onSettled, thread]);
  // The stream learns first that a reading has begun or ended. The player would show it seconds later.
  const isReading = Boolean(live.live);
  useEffect(() => {
    if (!isReading) return;
    followSpeech(serverOf(session));
    return refresh;
  }, [isReading, session, refresh]);

  const isHere = useSpeech(({ now }) => isForPage(now, session));
  const pressed = usePausePress(live.live, isHere);
  const { skew, resync } = useElapsedSkew(session, pressed, () => {
    refresh();
    thread.refresh();
  });
  const streamed = pressed && delayTimeline(pressed, skew);
  const spoken = useSpokenClock(session, live);
  const clock = streamed ?? spoken.live;
  usePublishedTimeline(session, clock);
  useTurnLoad(session, live, clock !== null);
  return { live: clock, liveId: streamed ? live.liveId : spoken.liveId, resync };
}
