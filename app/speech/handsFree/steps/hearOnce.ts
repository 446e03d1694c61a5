import { isNotWritten, isSilence } from '~/core/native/speech/listen';
import { waitOn } from '~/lib/time';
import { type ListenLogLine, listenStats, wordsOf } from '~/speech/dictation/mic/hearingResults';
import type { LoopContext } from '~/speech/handsFree/LoopContext';
import type { Offered } from '~/speech/heard/offered';
import { type Heard, isEcho, ownWords, readHeard } from '~/speech/heard/readHeard';
import { isLoopCommand, type LoopCommand, loopCommands, type SpokenCommand } from '~/speech/heard/spokenCommands';
import type { Step } from '~/speech/steps';

const playingPollMs = 500;
/** Speech that played this shortly before a hearing is worth a note in the log. */
const voiceNearMs = 4_000;
const neverReadyQuietMs = 1_500;
const retryPauseMs = 300;
const shortestSilenceMs = 250;
const mostRetries = 2;
const transientMicErrors = ['error_1', 'error_2', 'error_4', 'error_5', 'error_8', 'error_11', 'network'];

/** The silence, summed over hearings, after which the loop stops listening. */
export const giveUpQuietMs = 12_000;

export interface HearingOptions<Answer extends SpokenCommand = never> {
  /** The hearing's place in the listen log. */
  at: 'handsfree' | 'confirm' | 'countdown';
  chime: boolean;
  interlude?: boolean;
  /** A question of the app itself: what it may be answered with, and its words, whose echo is no answer. */
  answers?: readonly Answer[];
  prompt?: string;
  /** What the words may choose, of all that is open. */
  chooseFrom?(open: Offered): Offered;
  onReady?(): void;
  onSpeech?(): void;
  /** It was no speech. */
  onNothing?(): void;
}

export interface Hearing<Answer extends SpokenCommand = never> {
  /** What the user said; empty after silence, an error, an echo, or a command for the song. */
  words: string;
  /** What that is; absent after silence or an error. */
  heard?: Heard<LoopCommand | Answer>;
  /** What was open when the user began to speak. */
  offered: Offered;
  confidence?: number;
  /**
   * Why the words are not sent by themselves: their end may be missing, the user may not have said them, or not to the agent, or
   * the agent would take them for a permission.
   */
  doubt?: 'cut' | 'maybeEcho' | 'away' | 'permission';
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
  speechAt?: number;
  offered: Offered;
  /** The user had turned away when they began to speak. */
  isAway: boolean;
  readyAt?: number;
  playingAtStart?: boolean;
}

/** Follows the listener's events and the reading aloud until `stop` is called. */
function watchHearing(
  loop: LoopContext,
  { at, onReady, onSpeech, onNothing }: Pick<HearingOptions, 'at' | 'onReady' | 'onSpeech' | 'onNothing'>,
) {
  const { clock, listener } = loop.deps;
  const progress: Progress = { partial: '', speechHeard: false, offered: loop.offered(), isAway: loop.isAway };
  const noteSpeech = () => {
    if (!loop.isUserSpeaking) {
      progress.offered = loop.offered();
      progress.isAway = loop.isAway;
      loop.hearsItself = loop.isSaying;
    }
    loop.isUserSpeaking = true;
    progress.speechAt ??= clock.now();
    onSpeech?.();
  };
  // The box holds the message that the app asks about.
  const showInBox = (words: string) => at === 'confirm' || loop.box.preview(words);
  let cancelPoll: () => void;
  const poll = () => {
    cancelPoll = clock.after(playingPollMs, poll);
    void loop.lookAtSpeech().then(({ playing }) => {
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
      noteSpeech();
    }),
    listener.onPartial((text) => {
      if (!text) return;
      progress.partial = text;
      noteSpeech();
      showInBox(text);
    }),
    listener.onCut(() => showInBox('…')),
    listener.onNothing(() => {
      loop.isUserSpeaking = false;
      showInBox('');
      onNothing?.();
    }),
    listener.onClosed(() => loop.show({ micListening: false, isWriting: true })),
  ];
  const stop = () => {
    cancelPoll();
    for (const unsubscribe of subscriptions) unsubscribe();
    loop.isUserSpeaking = false;
    // Nobody has closed a microphone that stays open for the next phrase.
    loop.show({ micListening: listener.isOpen(), isWriting: false });
  };
  return { progress, stop };
}

function outcomeOf({ words, error, heard, doubt }: Hearing<SpokenCommand>, at: string): ListenLogLine['outcome'] {
  if (error) return 'error';
  if (heard?.kind === 'echo') return 'echo';
  if (!words && heard?.kind !== 'song') return 'empty';
  if (doubt === 'cut') return 'rescued';
  return heard?.kind === 'command' && at === 'handsfree' ? 'command' : 'taken';
}

async function hear<Answer extends SpokenCommand>(
  loop: LoopContext,
  step: Step,
  options: HearingOptions<Answer>,
): Promise<Hearing<Answer>> {
  const { clock, listener, readAloudSince, runSongCommand } = loop.deps;
  const { at, chime, interlude, answers = [], prompt, chooseFrom = (open) => open } = options;
  const { session, server, draft } = loop.inputs;
  const startedAt = clock.now();
  const { progress, stop } = watchHearing(loop, options);
  // Half a sentence may begin like a command.
  const read = (said: string, isCut = false) => {
    const { words, echo } = ownWords(said, progress.speechAt ?? startedAt, readAloudSince);
    const heard = readHeard(words || said, {
      offered: chooseFrom(progress.offered),
      commands: isCut ? [] : [...answers, ...loopCommands],
      isReply: at === 'confirm',
      language: loop.deps.language(),
      hasBegun: progress.isAway || !loop.box.isBlank,
      runSongCommand: (...command) => !isCut && !step.over && runSongCommand(...command),
      isEcho: !words || (prompt !== undefined && isEcho(said, [prompt])),
    });
    const isSpoken = heard.kind !== 'echo' && heard.kind !== 'song';
    return { heard, words: isSpoken ? words || said : '', isDoubtful: heard.kind === 'text' && echo === 'maybe' };
  };
  const keep = (said: string) => {
    const { heard, words } = read(said);
    if (heard.kind === 'text' && words) draft.add(words);
  };
  const forgetCleanUp = step.onEnd(() => {
    const { partial, speechHeard } = progress;
    stop();
    loop.box.preview('');
    keep(partial);
    if (!speechHeard || partial) {
      listener.cancel();
      return;
    }
    // Without words so far, they are still to come. Whoever presses Send meanwhile means them, too.
    listener.stop();
    loop.inputs.dictation.preview('…');
  });

  const result = await listener.listen({ chime, server, staysOpen: true, isCommand: isLoopCommand });
  const { partial, speechHeard, offered, isAway, readyAt, playingAtStart } = progress;
  const { words: text, isCut } = wordsOf(result, partial);
  const { confidence, stats } = result;
  const error = isCut || isSilence(result.error) ? undefined : result.error;
  const voiceNear = loop.lastSpeechAt >= startedAt - voiceNearMs;
  const { heard, words = '', isDoubtful } = text && !error && !step.over ? read(text, isCut) : {};
  const mayGrant = heard?.kind === 'text' && offered.permission;
  const doubt = isCut ? 'cut' : isDoubtful ? 'maybeEcho' : isAway ? 'away' : mayGrant ? 'permission' : undefined;
  const openMs = readyAt === undefined ? Math.min(clock.now() - startedAt, neverReadyQuietMs) : clock.now() - readyAt;
  const hearing = { words, heard, offered, confidence, doubt, error, speechHeard, openMs } as const;

  const outcome = step.over ? 'stale' : outcomeOf(hearing, at);
  if (!step.over || text || partial) {
    const details = {
      text,
      partial,
      error: result.error || (isCut ? 'empty' : undefined),
      confidence,
      voiceNear,
      playingAtStart,
    };
    const whose = { session, server };
    loop.deps.log({ at, outcome, ...details, ...(interlude && { interlude }), ...whose, ...listenStats(stats) });
  }
  if (step.over) {
    if (!partial) {
      loop.inputs.dictation.preview('');
      keep(text);
    }
    if (isNotWritten(error)) loop.notify('notWritten');
    return hearing;
  }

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
export const hearOnce = <Answer extends SpokenCommand = never>(
  loop: LoopContext,
  step: Step,
  options: HearingOptions<Answer>,
): Promise<Hearing<Answer>> => step.until(hear(loop, step, options));

/** Tells why words did nothing, or aren't sent. */
export function explain(loop: LoopContext, why: 'echo' | NonNullable<Hearing['doubt']>): void {
  if (why === 'echo' && loop.hearsItself) return;
  // Once is enough for a talk with somebody else.
  if (why === 'away' && loop.state.get().notice === why) return;
  loop.notify(why);
  loop.deps.listener.playCue('end');
}

/** Tells the user that their words were lost, and that the microphone opens for them again. */
export function askToRepeat(loop: LoopContext): void {
  loop.notify('notWritten');
  loop.deps.listener.playCue('end');
}

/** Hears one phrase. Tries again after the errors that a recogniser gets over by itself, and once when words were lost. */
export async function hearWithRetries<Answer extends SpokenCommand = never>(
  loop: LoopContext,
  step: Step,
  options: HearingOptions<Answer>,
): Promise<Hearing<Answer>> {
  let hearing = await hearOnce(loop, step, options);
  if (isNotWritten(hearing.error)) {
    askToRepeat(loop);
    hearing = await hearOnce(loop, step, { ...options, chime: true });
  }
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
