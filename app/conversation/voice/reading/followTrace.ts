/*
 * Collects a timing sample for each traced move of the highlight and sends the samples in batches.
 * The first sample of a batch starts a timer, and a sample of another session sends the waiting
 * batch early. The batch, its timer and the refusal flag belong to the module, so all callers
 * share them.
 */
import { sendFollowTrace } from '~/core/api/server/reports';
import { statusOf } from '~/core/model/apiError';
import { followLead } from '~/core/thread/spoken/followAlong';
import type { SentenceTimeline } from '~/core/thread/spoken/sentenceTimeline';

const sendAfterMs = 3_000;
const mostEvents = 200;

const rounded = (seconds: number) => Math.round(seconds * 1_000) / 1_000;
const roundedOrNull = (seconds: number | undefined) => (seconds === undefined ? null : rounded(seconds));

function traceEvent(clock: SentenceTimeline, nowMs: number, idx: number) {
  const { sentences, offsets, delay, paused, uplinkS = 0 } = clock;
  const anchorAge = (nowMs - clock.anchorMs) / 1_000;
  // A running clock has moved on since its anchor: with `elapsed` 10 and an anchor 2 seconds old,
  // this gives 12, but 10 while paused.
  const elapsed = paused ? clock.elapsed : clock.elapsed + anchorAge;
  const lead = followLead();
  return {
    t: rounded(nowMs / 1_000),
    msg: sentences[0]?.slice(0, 40) ?? null,
    idx,
    heard: rounded(elapsed - delay + lead + uplinkS),
    elapsed: rounded(elapsed),
    delay: rounded(delay),
    lead,
    uplink: rounded(uplinkS),
    anchor_age_s: rounded(anchorAge),
    off: roundedOrNull(offsets[idx]),
    next_off: roundedOrNull(offsets[idx + 1]),
    paused,
  };
}

let batch: { session: string; events: ReturnType<typeof traceEvent>[] } | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;
let refused = false;

function flushFollowTrace(): void {
  // The batch is detached before the request, so samples that come meanwhile start a new one with
  // its own timer.
  const taken = batch;
  batch = undefined;
  clearTimeout(timer);
  if (!taken || refused) return;
  sendFollowTrace({ ...taken, sent: Date.now() / 1_000 }).catch((error) => {
    // Only a 404 ends tracing, until the module is loaded again. Any other failure loses its
    // batch, but later ones are still sent.
    refused ||= statusOf(error) === 404;
  });
}

/** Records when the highlight moved to a sentence, so that the server's owner can tune its timing. */
export function traceFollow(session: string, clock: SentenceTimeline, nowMs: number, index: number): void {
  if (refused || !session) return;
  if (batch?.session !== session) flushFollowTrace();
  if (!batch) timer = setTimeout(flushFollowTrace, sendAfterMs);
  batch ??= { session, events: [] };
  if (batch.events.length < mostEvents) batch.events.push(traceEvent(clock, nowMs, index));
}
