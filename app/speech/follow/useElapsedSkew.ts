import { useEffect, useEffectEvent, useState } from 'react';
import type { SentenceTimeline } from '~/core/thread/spoken/sentenceTimeline';
import { speech } from '~/speech/store/speech';
import { SkewMeter, skewSample } from './SkewMeter';

/**
 * The seconds to add to a live timeline's delay so that it matches what is heard. It follows the speech store by
 * itself, so a poll redraws the caller only when the skew changes.
 */
export function useElapsedSkew(
  session: string,
  timeline: SentenceTimeline | null,
  onResync: () => void,
): { skew: number; resync: () => void } {
  const [meter] = useState(() => new SkewMeter());
  const reply = `${session}|${timeline?.sentences[0] ?? ''}`;
  const [measured, setMeasured] = useState({ reply, skew: 0 });
  if (measured.reply !== reply) setMeasured({ reply, skew: 0 });

  const takeSample = useEffectEvent(() => {
    const { now, nowAskedAt } = speech.state.get();
    const sample = skewSample(session, timeline, now, nowAskedAt);
    if (sample === null) return;
    const skew = meter.add(sample);
    if (skew !== measured.skew) setMeasured({ reply, skew });
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another reply starts the measuring afresh
  useEffect(() => {
    meter.reset();
    let sampledAt = speech.state.get().nowAskedAt;
    return speech.state.subscribe(() => {
      const { nowAskedAt } = speech.state.get();
      if (nowAskedAt === sampledAt) return;
      sampledAt = nowAskedAt;
      takeSample();
    });
  }, [meter, reply]);

  const resync = () => {
    meter.resync();
    onResync();
  };
  return { skew: measured.skew, resync };
}
