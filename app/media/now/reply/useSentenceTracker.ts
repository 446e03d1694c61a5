import { useEffect, useState } from 'react';
import { usePublishedTimeline, useSpokenSentence } from '~/core/thread/spoken/publishedTimelines';
import { delayTimeline, type SentenceTimeline, setTimelinePaused } from '~/core/thread/spoken/sentenceTimeline';
import { startPoller } from '~/lib/async/poller';
import { useElapsedSkew } from '~/speech/follow/useElapsedSkew';
import { useSpeech, useSpeechActions } from '~/speech/store/useSpeech';
import { fetchLiveTimeline } from './liveLine';

const reloadMs = 2_000;

/** The timeline of the turn being read, reloaded every two seconds and dropped at every new turn. */
function useLiveTimeline(session: string) {
  const at = useSpeech(({ now }) => (now?.live ? now.turn?.at : undefined));
  const id = useSpeech(({ now }) => now?.turn?.id);
  const [timeline, setTimeline] = useState<SentenceTimeline | null>(null);
  const [round, setRound] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new round restarts the loop
  useEffect(() => {
    if (!session || at === undefined) return;
    const load = (signal: AbortSignal) =>
      fetchLiveTimeline(session, { id, at }, signal).then(
        (loaded) => signal.aborted || setTimeline(loaded),
        () => undefined,
      );
    const poller = startPoller(load, () => reloadMs);
    return () => {
      poller.stop();
      setTimeline(null);
    };
  }, [session, id, at, round]);

  return { timeline, reload: () => setRound((last) => last + 1) };
}

/** The sentence being spoken, by the server's reading clock; empty while that is not known. */
export function useSentenceTracker(session: string): string {
  const { refresh } = useSpeechActions();
  const { timeline, reload } = useLiveTimeline(session);
  const paused = useSpeech(({ now }) => now?.paused === true);
  const askedAt = useSpeech(({ nowAskedAt }) => nowAskedAt);
  const { skew } = useElapsedSkew(session, timeline, () => {
    refresh();
    reload();
  });
  const clock = timeline && delayTimeline(setTimelinePaused(timeline, paused, askedAt || timeline.anchorMs), skew);
  usePublishedTimeline(session, clock);
  const spoken = useSpokenSentence(session);
  return clock?.sentences[spoken] ?? '';
}
