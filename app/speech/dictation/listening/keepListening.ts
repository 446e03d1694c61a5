/*
 * Repeats short listens until the user stops, a command ends it, an error comes or the quiet lasts
 * long enough. Partial words withdraw the countdown to sending, and final words go through
 * `applyHeardWords`. Echoes of replies count as silence.
 */
import { waitOn } from '~/lib/time';
import { isEcho } from '~/speech/answers/echo';
import type { DictationParts } from '~/speech/dictation/controller/DictationController';
import { applyHeardWords, dictationSilenceMs, reportHearing } from './heardWords';
import type { Listen } from './ListenSlot';

const armingWaitMs = 3_000;
const shortestPassMs = 250;

/** Starts the countdown once the microphone is open again, so that the user has all of it to go on speaking. */
function armCountdown({ deps, text, countdown }: DictationParts, listen: Listen): () => void {
  // The conditions are read when the microphone opens or the wait runs out, as the user may have
  // edited the text by then.
  const count = () => {
    if (!listen.closed && !listen.held && text.isAsPlaced) countdown.start();
  };
  const cancelTimer = deps.clock.after(armingWaitMs, count);
  const unsubscribe = deps.listener.onReady(() => {
    cancelTimer();
    count();
  });
  return () => {
    cancelTimer();
    unsubscribe();
  };
}

/** Makes a recogniser that stops at each pause continuous, by listening again and again. */
export async function keepListening(parts: DictationParts, wasBlank: boolean): Promise<void> {
  const { deps, options, slot, text, countdown } = parts;
  const { clock, listener } = deps;
  const listen = slot.open(true);
  const isReplyEcho = (heard: string) => isEcho(heard, options().replies?.() ?? []);

  // While `disarm` is set, the countdown has not been given up; clearing it makes
  // `giveUpCountdown` work only once.
  let disarm = wasBlank ? armCountdown(parts, listen) : undefined;
  const giveUpCountdown = () => {
    if (!disarm) return;
    disarm();
    disarm = undefined;
    parts.giveUpSending();
  };
  const unsubscribe = listener.onPartial((partial) => {
    if (listen.closed || isReplyEcho(partial)) return;
    if (partial) giveUpCountdown();
    text.preview(partial);
  });

  let quietMs = 0;
  while (!listen.closed && !listen.stopAsked && quietMs < dictationSilenceMs) {
    const startedAt = clock.now();
    const result = await listener.listen({ chime: false, ...(listener.mode() === 'phone' && { hushAll: true }) });
    if (listen.closed) break;
    text.preview('');
    const words = isReplyEcho(result.text) ? '' : result.text.trim();
    reportHearing(parts, result, { text: words });
    if (words) {
      giveUpCountdown();
      quietMs = 0;
      if (applyHeardWords(parts, words) !== 'ok' || result.error) break;
      continue;
    }
    if (result.error || listen.stopAsked) break;
    // Keeps a recogniser that returns at once from spinning: after a pass of 40 ms this waits
    // another 210.
    await waitOn(clock, Math.max(0, startedAt + shortestPassMs - clock.now()));
    // Quiet adds up only without an armed countdown. Eight wordless passes of 4,000 ms make 32,000
    // and end the loop.
    if (!disarm) quietMs += clock.now() - startedAt;
  }

  disarm?.();
  unsubscribe();
  if (listen.closed) return;
  slot.close();
  // Reached when speech withdrew the countdown but left the text as placed, so the message gets a
  // new one.
  if (quietMs >= dictationSilenceMs && wasBlank && !listen.held && text.isAsPlaced) countdown.start();
}
