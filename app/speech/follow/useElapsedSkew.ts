import { useEffect, useEffectEvent, useState } from 'react';
import type { SpeechNow } from '~/core/api/speech/speech';
import type { SentenceTimeline } from '~/core/thread/spoken/sentenceTimeline';
import { speech } from '~/speech/store/speech';

/** A smaller difference is left alone. */
const skewThreshold = 0.5;
const skewMargin = 0.1;
const skewWindow = 8;

const toTenth = (seconds: number) => Math.round(seconds * 10) / 10;

/** How many seconds the local clock was ahead of the player when a record was asked for; null when it can't be told. */
function skewSample(
  session: string,
  timeline: SentenceTimeline | null,
  now: SpeechNow | null,
  askedAt: number,
): number | null {
  if (!timeline || timeline.paused || !askedAt) return null;
  if (!now?.live || now.paused || now.session !== session || now.pos === undefined) return null;
  return timeline.elapsed + (askedAt - timeline.anchorMs) / 1000 - now.pos;
}

/** Decides from the latest samples by how much the local clock of one reply must be corrected. */
export class SkewMeter {
  private samples: number[] = [];
  private justResynced = false;

  /** Takes a sample and returns the skew. Only a difference that even the most favourable sample shows counts. */
  add(sample: number): number {
    this.samples = [...this.samples, sample].slice(-skewWindow);
    const canTrustLag = this.samples.length > 1 || this.justResynced;
    this.justResynced = false;

    const lowest = Math.min(...this.samples) - skewMargin;
    if (lowest > skewThreshold) return toTenth(lowest);
    const highest = Math.max(...this.samples);
    return canTrustLag && highest < -skewThreshold ? toTenth(highest) : 0;
  }

  /** Starts afresh because the user asked; the very next sample is trusted. */
  resync(): void {
    this.samples = [];
    this.justResynced = true;
  }
}

/**
 * The seconds to add to a live timeline's delay so that it matches what is heard. It follows the speech store by
 * itself, so a poll redraws the caller only when the skew changes.
 */
export function useElapsedSkew(
  session: string,
  timeline: SentenceTimeline | null,
  onResync?: () => void,
): { skew: number; resync: () => void } {
  const reply = `${session}|${timeline?.sentences[0] ?? ''}`;
  const [measured, setMeasured] = useState(() => ({ reply, skew: 0, meter: new SkewMeter() }));
  if (measured.reply !== reply) setMeasured({ reply, skew: 0, meter: new SkewMeter() });
  const { skew, meter } = measured;

  const takeSample = useEffectEvent(() => {
    const { now, nowAskedAt } = speech.state.get();
    const sample = skewSample(session, timeline, now, nowAskedAt);
    if (sample === null) return;
    const next = meter.add(sample);
    if (next !== skew) setMeasured({ reply, skew: next, meter });
  });

  useEffect(() => {
    let sampledAt = speech.state.get().nowAskedAt;
    return speech.state.subscribe(() => {
      const { nowAskedAt } = speech.state.get();
      if (nowAskedAt === sampledAt) return;
      sampledAt = nowAskedAt;
      takeSample();
    });
  }, []);

  const resync = () => {
    meter.resync();
    onResync?.();
  };
  return { skew, resync };
}
