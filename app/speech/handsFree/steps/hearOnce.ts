import type { QuietListenResult } from '~/core/native/speech/listen';
import { waitOn } from '~/lib/time';
import { isEcho } from '~/speech/answers/echo';
import { type ListenLogLine, listenStats } from '~/speech/dictation/hearing/listenLog';
import { cancelPattern, normalizeCommand, stopPattern } from '~/speech/dictation/spokenEditing';
import type { LoopContext } from '~/speech/handsFree/LoopContext';
import type { Step } from './Step';

const playingPollMs = 500;
/** Speech that played this shortly before a hearing may still reach the microphone. */
const voiceNearMs = 4_000;
const neverReadyQuietMs = 1_500;
const retryPauseMs = 300;
const shortestSilenceMs = 250;
const mostRetries = 2;
const transientMicErrors = ['error_1', 'error_2', 'error_4', 'error_5', 'error_8', 'error_11'];
const leavePattern = /^(?:exit|goodbye|bye|end hands[- ]?free|hands[- ]?free off)$/;

/** The silence, summed over hearings, after which the loop stops listening. */
export const giveUpQuietMs = 12_000;

/** The command that a whole phrase is: "stop" ends the loop, "cancel" drops the message. */
function handsFreeCommand(heard: string): 'stop' | 'cancel' | null {
  const said = normalizeCommand(heard);
  if (stopPattern.test(said) || leavePattern.test(said)) return 'stop';
  return cancelPattern.test(said) ? 'cancel' : null;
}

export interface HearingOptions {
  /** The hearing's place in the listen log. */
  at: 'handsfree' | 'confirm' | 'countdown';
  chime: boolean;
  interlude?: boolean;
  /** A spoken question, whose echo is no answer. */
  prompt?: string;
  onReady?(): void;
  onSpeech?(): void;
}

export interface Hearing {
  /** What the user said; empty after silence, an error or an echo. */
  words: string;
  command: ReturnType<typeof handsFreeCommand>;
  confidence?: number;
  error?: string;
  /** The microphone picked up a reply being read aloud. */
  echo: boolean;
  /** Someone spoke, whether or not words came of it. */
  speechHeard: boolean;
  /** How long the microphone was open. */
  openMs: number;
}

/** What has happened since the microphone was asked for. */
interface Progress {
  partial: string;
  speechHeard: boolean;
  readyAt?: number;
  playingAtStart?: boolean;
}

/** Follows the listener's events and the reading aloud until `stop` is called. */
function watchHearing(loop: LoopContext, { onReady, onSpeech }: HearingOptions) {
  const { clock, listener } = loop.deps;
  const progress: Progress = { partial: '', speechHeard: false };
  let cancelPoll: () => void;
  const poll = () => {
    cancelPoll = clock.after(playingPollMs, poll);
    void loop.speech.look().then(({ playing }) => {
      progress.playingAtStart ??= playing;
    });
  };
  poll();
  const subscriptions = [
    listener.onReady(() => {
      progress.readyAt ??= clock.now();
      loop.show({ micListening: true });
      onReady?.();
    }),
    listener.onSpeech(() => {
      progress.speechHeard = true;
      onSpeech?.();
    }),
    listener.onPartial((text) => {
      if (!text) return;
      progress.partial = text;
      loop.box.preview(text);
    }),
  ];
  const stop = () => {
    cancelPoll();
    for (const unsubscribe of subscriptions) unsubscribe();
    loop.show({ micListening: false });
  };
  return { progress, stop };
}

/** A recogniser may show words and then fail or come back empty. Those words are better than none. */
function rescue(result: QuietListenResult, partial: string): QuietListenResult & { rescuedFrom?: string } {
  if (result.text || !partial || result.error === 'cancelled') return result;
  return { ...result, text: partial, error: undefined, rescuedFrom: result.error || 'empty' };
}

function outcomeOf({ words, error, echo, command }: Hearing, rescued: boolean, at: string): ListenLogLine['outcome'] {
  if (error) return 'error';
  if (echo) return 'echo';
  if (!words) return 'empty';
  if (rescued) return 'rescued';
  return command && at === 'handsfree' ? 'command' : 'taken';
}

function isReadAloud(loop: LoopContext, text: string, { at, prompt = '' }: HearingOptions): boolean {
  const replies = loop.inputs.replies();
  return at === 'confirm' ? isEcho(text, [prompt, ...replies]) : isEcho(text, replies, 4);
}

async function hear(loop: LoopContext, step: Step, options: HearingOptions): Promise<Hearing> {
  const { clock, listener } = loop.deps;
  const { at, chime, interlude } = options;
  const { session } = loop.inputs;
  const startedAt = clock.now();
  const { progress, stop } = watchHearing(loop, options);
  const forgetCleanUp = step.onEnd(() => {
    stop();
    loop.box.preview('');
    // When the loop ends, the last words are still worth their line in the log.
    if (loop.state.get().on) listener.cancel();
    else listener.stop();
  });

  const result = await listener.listen({ chime });
  const { partial, speechHeard, readyAt, playingAtStart } = progress;
  const { text, error, confidence, stats, rescuedFrom } = rescue(result, partial);
  const voiceNear = loop.speech.lastPlayingAt >= startedAt - voiceNearMs;
  const command = error ? null : handsFreeCommand(text);
  const echo = !error && !command && voiceNear && isReadAloud(loop, text, options);
  const words = error || echo ? '' : text;
  const openMs = readyAt === undefined ? Math.min(clock.now() - startedAt, neverReadyQuietMs) : clock.now() - readyAt;
  const hearing = { words, command, confidence, error, echo, speechHeard, openMs };

  const outcome = step.over ? 'stale' : outcomeOf(hearing, Boolean(rescuedFrom), at);
  if (!step.over || text || partial) {
    const details = { text, partial, error: error ?? rescuedFrom, confidence, voiceNear, playingAtStart };
    loop.deps.log({ at, outcome, ...details, ...(interlude && { interlude }), session, ...listenStats(stats) });
  }
  if (step.over) return hearing;

  forgetCleanUp();
  stop();
  if (!words || command) {
    loop.box.preview('');
    loop.holdRequested = false;
  }
  return hearing;
}

/**
 * Opens the microphone for one phrase, shows it in the box while it is spoken, and logs what came of it. The end of the
 * step closes the microphone.
 */
export const hearOnce = (loop: LoopContext, step: Step, options: HearingOptions): Promise<Hearing> =>
  step.until(hear(loop, step, options));

/** Hears one phrase, and tries again after the errors that a recogniser gets over by itself. */
export async function hearWithRetries(loop: LoopContext, step: Step, options: HearingOptions): Promise<Hearing> {
  let hearing = await hearOnce(loop, step, options);
  for (let retry = 0; retry < mostRetries && transientMicErrors.includes(hearing.error ?? ''); retry++) {
    await step.until(waitOn(loop.deps.clock, retryPauseMs));
    hearing = await hearOnce(loop, step, { ...options, chime: false });
  }
  const { words, error, echo, speechHeard, openMs } = hearing;
  if (words || error || echo || speechHeard || openMs >= shortestSilenceMs) return hearing;
  // A listener that gives up at once would otherwise be reopened without a pause, and the silence would never add up.
  await step.until(waitOn(loop.deps.clock, shortestSilenceMs - openMs));
  return { ...hearing, openMs: shortestSilenceMs };
}
