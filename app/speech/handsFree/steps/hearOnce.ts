import type { QuietListenResult } from '~/core/native/speech/listen';
import { waitOn } from '~/lib/time';
import { type ListenLogLine, listenStats } from '~/speech/dictation/hearing/listenLog';
import type { LoopContext } from '~/speech/handsFree/LoopContext';
import type { Offered } from '~/speech/heard/offered';
import { type Heard, readHeard } from '~/speech/heard/readHeard';
import type { SpokenCommand } from '~/speech/heard/spokenCommands';
import type { Step } from '~/speech/steps/Step';

const playingPollMs = 500;
/** Speech that played this shortly before a hearing may still reach the microphone. */
const voiceNearMs = 4_000;
const neverReadyQuietMs = 1_500;
const retryPauseMs = 300;
const shortestSilenceMs = 250;
const mostRetries = 2;
const transientMicErrors = ['error_1', 'error_2', 'error_4', 'error_5', 'error_8', 'error_11'];
/** What can be said at any time: to end the loop, or to drop the message. */
const loopCommands = ['stop', 'leave', 'cancel'] as const;

/** The silence, summed over hearings, after which the loop stops listening. */
export const giveUpQuietMs = 12_000;

export interface HearingOptions {
  /** The hearing's place in the listen log. */
  at: 'handsfree' | 'confirm' | 'countdown';
  chime: boolean;
  interlude?: boolean;
  /** What the words may choose from: what is open when the microphone opens, unless another phrase came first. */
  offered?: Offered;
  /** A question of the app itself: what it may be answered with, and its words, whose echo is no answer. */
  answers?: readonly SpokenCommand[];
  prompt?: string;
  onReady?(): void;
  onSpeech?(): void;
}

export interface Hearing {
  /** What the user said; empty after silence, an error, an echo, or a command for the song. */
  words: string;
  /** What that is; absent after silence or an error. */
  heard?: Heard;
  offered: Offered;
  confidence?: number;
  error?: string;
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
      loop.isUserSpeaking = true;
      onSpeech?.();
    }),
    listener.onPartial((text) => {
      if (!text) return;
      progress.partial = text;
      loop.isUserSpeaking = true;
      loop.box.preview(text);
    }),
  ];
  const stop = () => {
    cancelPoll();
    for (const unsubscribe of subscriptions) unsubscribe();
    loop.isUserSpeaking = false;
    loop.show({ micListening: false });
  };
  return { progress, stop };
}

/** A recogniser may show words and then fail or come back empty. Those words are better than none. */
function rescue(result: QuietListenResult, partial: string): QuietListenResult & { rescuedFrom?: string } {
  if (result.text || !partial || result.error === 'cancelled') return result;
  return { ...result, text: partial, error: undefined, rescuedFrom: result.error || 'empty' };
}

function outcomeOf({ words, error, heard }: Hearing, rescued: boolean, at: string): ListenLogLine['outcome'] {
  if (error) return 'error';
  if (heard?.kind === 'echo') return 'echo';
  if (!words && heard?.kind !== 'song') return 'empty';
  if (rescued) return 'rescued';
  return heard?.kind === 'command' && at === 'handsfree' ? 'command' : 'taken';
}

/** What the user didn't say, though the microphone may hear it. */
function readAloud(loop: LoopContext, { at, prompt = '' }: HearingOptions) {
  const replies = loop.inputs.replies();
  return at === 'confirm' ? { readAloud: [prompt, ...replies] } : { readAloud: replies, echoWords: 4 };
}

async function hear(loop: LoopContext, step: Step, options: HearingOptions): Promise<Hearing> {
  const { clock, listener } = loop.deps;
  const { at, chime, interlude, answers = [], offered = loop.offered() } = options;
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
  const heard =
    text && !error && !step.over
      ? readHeard(text, {
          offered,
          commands: [...answers, ...loopCommands],
          language: loop.deps.language(),
          runSongCommand: loop.deps.runSongCommand,
          ...(voiceNear && readAloud(loop, options)),
        })
      : undefined;
  const isSpoken = heard && heard.kind !== 'echo' && heard.kind !== 'song';
  const words = isSpoken ? text : '';
  const openMs = readyAt === undefined ? Math.min(clock.now() - startedAt, neverReadyQuietMs) : clock.now() - readyAt;
  const hearing = { words, heard, offered, confidence, error, speechHeard, openMs };

  const outcome = step.over ? 'stale' : outcomeOf(hearing, Boolean(rescuedFrom), at);
  if (!step.over || text || partial) {
    const details = { text, partial, error: error ?? rescuedFrom, confidence, voiceNear, playingAtStart };
    loop.deps.log({ at, outcome, ...details, ...(interlude && { interlude }), session, ...listenStats(stats) });
  }
  if (step.over) return hearing;

  forgetCleanUp();
  stop();
  if (!words || heard?.kind === 'command' || heard?.kind === 'permission') {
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
  const { heard, error, speechHeard, openMs } = hearing;
  if (heard || error || speechHeard || openMs >= shortestSilenceMs) return hearing;
  // A listener that gives up at once would otherwise be reopened without a pause, and the silence would never add up.
  await step.until(waitOn(loop.deps.clock, shortestSilenceMs - openMs));
  return { ...hearing, openMs: shortestSilenceMs };
}
