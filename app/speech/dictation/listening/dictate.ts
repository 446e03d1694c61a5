/*
 * Takes one dictation from a free slot to words in the box. It hears through a single listen, a
 * recording or a segmented recogniser. Where segments arrive, `Segments` handles their words on
 * the way and only the rest is taken at the end. A single result goes through `wordsOf` and
 * `placeResult`, which may hand over to `keepListening`. The `listen` opened from the slot is
 * shared by these steps, and `closed` is read again after each wait.
 */
import type { QuietListenResult } from '~/core/native/speech/listen';
import type { DictationParts } from '~/speech/dictation/controller/DictationController';
import { cancelPattern, normalizeCommand, spokenPunctuation } from '~/speech/dictation/spokenEditing';
import { dictationSilenceMs, hasFailed, reportHearing } from './heardWords';
import { keepListening } from './keepListening';
import type { Listen } from './ListenSlot';
import { Segments } from './Segments';

/** How a dictation was started. */
export interface DictationStart {
  /** Listening goes on after a pause. */
  continuous: boolean;
  /** The words may be meant for another chat or assistant: offer to hand them over. */
  offer: boolean;
}

/**
 * A recording that fails before any words came yields null, and the recogniser then listens in its
 * place.
 */
async function hear(parts: DictationParts, listen: Listen, segments: Segments): Promise<QuietListenResult> {
  const { listener } = parts.deps;
  if (!listen.continuous) return listener.listen({ chime: true });
  const mode = listener.mode();
  const recorded = mode === 'transcribe' && listener.canRecord() ? await segments.record() : null;
  const firmly = mode === 'phone' && { hushAll: true };
  return recorded ?? listener.listen({ chime: true, segmented: true, silenceMs: dictationSilenceMs, ...firmly });
}

/** The words of a listener that answered once: its own, its last partial ones, or those of the system's dialog. */
async function wordsOf(parts: DictationParts, listen: Listen, result: QuietListenResult, partial: string) {
  const { deps } = parts;
  const final = result.text.trim();
  const heard = final || (result.error === 'cancelled' ? '' : partial);
  // A song command counts as heard but leaves nothing for the box. The dialog below therefore
  // depends on `heard`, not on `words`, or it would open after a command that was obeyed.
  const steersSong = heard !== '' && deps.runSongCommand(heard);
  const words = steersSong ? '' : heard;
  reportHearing(parts, result, { text: words, rescued: !final, hadWords: heard !== '' });
  const mayAskAgain = hasFailed(result) && result.error !== 'replaced' && !parts.eyesFree.get() && !listen.stopAsked;
  return !heard && mayAskAgain ? deps.listener.listenWithPrompt(parts.options().prompt) : words;
}

function placeResult(parts: DictationParts, listen: Listen, offer: boolean, words: string, confidence?: number): void {
  const { slot, text, check, countdown } = parts;
  // Read before the words are placed, since the box is no longer blank afterwards.
  const wasBlank = text.isBlank;
  const isCancel = cancelPattern.test(normalizeCommand(words));
  const checks = wasBlank && check.isWantedFor(words) && !isCancel && parts.chipFor(words) === null;

  if (words && listen.continuous && !offer) {
    text.place(spokenPunctuation(words));
    // After a stop the words still stand in the box, but no further listen is opened.
    if (listen.stopAsked) slot.release();
    else void keepListening(parts, wasBlank && !listen.held);
    if (checks && !listen.stopAsked) void check.inBackground(words, confidence);
    return;
  }

  slot.release();
  const eyesFree = parts.eyesFree.get();
  if (words) text.place(words);
  else text.adopt();
  if (offer && !eyesFree) parts.openOffer();
  // Only words that open a message may start the countdown. Added to text that was already there,
  // they wait for the user.
  if (!words || !wasBlank) parts.endEyesFree();
  else if (checks && (offer || eyesFree)) void check.askDidYouMean(words, confidence);
  else {
    countdown.start();
    if (checks) void check.inBackground(words, confidence);
  }
}

/** Runs one dictation, from opening the microphone until its words stand in the box. */
export async function dictate(parts: DictationParts, { continuous, offer }: DictationStart): Promise<void> {
  const { slot, text } = parts;
  const { listener } = parts.deps;
  if (slot.current) return;
  parts.giveUpSending();
  text.begin(continuous && !offer);
  if (continuous) text.adopt();
  const listen = slot.open(continuous);
  const segments = new Segments(parts, listen);

  const stopPartials = listener.onPartial((words) => segments.partial(words));
  const stopSegments = continuous ? listener.onSegment((words) => segments.segment(words)) : undefined;
  const result = await hear(parts, listen, segments);
  stopPartials();
  stopSegments?.();

  // A voice command can close the listen while it is still being heard; its words are then dealt
  // with already.
  if (listen.closed) {
    if (offer && segments.endedByVoice) parts.openOffer();
    return;
  }
  text.preview('');
  if (continuous && (segments.came || result.stats?.segmented)) {
    segments.finish(result);
    if (offer && (text.isAsPlaced || segments.endedByVoice)) parts.openOffer();
    return;
  }
  const words = await wordsOf(parts, listen, result, segments.lastPartial);
  // The system's dialog may have kept `wordsOf` waiting, and a listen closed meanwhile must not
  // change the box.
  if (!listen.closed) placeResult(parts, listen, offer, words, result.confidence);
}
