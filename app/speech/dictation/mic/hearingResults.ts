import * as v from 'valibot';
import { postListenLog } from '~/core/api/speech/voiceInput';
import { pageRecord } from '~/core/native/pageHooks';
import { micFailure, micFailureTexts, type QuietListenResult } from '~/core/native/speech/listen';
import { currentServerBase } from '~/core/servers/serverBase';
import { validItems } from '~/lib/data/fields';
import { afterVisible, onPageVisibility } from '~/lib/dom/visibility';
import { createStore, type Store, storedStore, useStore } from '~/lib/store';
import { cut } from '~/lib/text';
import { type Clock, systemClock } from '~/lib/time';

const listenLogMax = 200;
const flushAtLines = 20;
const soonMs = 5_000;
const laterMs = 60_000;
const longestText = 400;

/** The outcome of one hearing. The fields of `listenStats` may stand beside these. */
export interface ListenLogLine {
  at: 'dictation' | 'handsfree' | 'confirm' | 'countdown';
  outcome: 'taken' | 'empty' | 'error' | 'rescued' | 'echo' | 'stale' | 'command';
  text?: string;
  partial?: string;
  error?: string;
  confidence?: number;
  /** Speech was playing near the hearing. */
  voiceNear?: boolean;
  playingAtStart?: boolean;
  interlude?: boolean;
  session?: string;
  /** The conversation's server, which alone gets the line. */
  server: string;
}

/** Lines that an earlier version of the app has stored name no server. */
const pendingLine = v.looseObject({ server: v.fallback(v.string(), '') });
type PendingLine = v.InferOutput<typeof pendingLine>;

const urgent: ListenLogLine['outcome'][] = ['echo', 'error', 'stale'];

const withValues = (fields: object) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => (value ?? '') !== ''));

/** What a listener tells of its work, as fields of a log line. */
export function listenStats(stats: QuietListenResult['stats']): object {
  if (!stats) return {};
  const { code, openMs, speechMs, ranMs, chime, rmsPeak, hush, segmented, segments, onDevice, onDeviceError } = stats;
  return withValues({
    recError: code,
    openMs,
    speechMs,
    ranMs,
    chime,
    rmsPeak,
    hush: hush || undefined,
    ...(segmented !== undefined && { segmented, segments, onDevice }),
    onDeviceError: onDeviceError || undefined,
  });
}

/** Sends the outcomes of hearings to their servers in batches, and keeps those that have not arrived. */
export class ListenLog {
  /** The newest lines, sent or not. */
  recent: object[] = [];
  private cancelFlush?: () => void;
  /** The lines on their way. They stay in `pending` until they have arrived, so that a reload does not lose them. */
  private sending: object[] = [];

  constructor(
    private readonly pending: Store<PendingLine[]>,
    private readonly send: (lines: object[], server: string) => Promise<unknown>,
    private readonly clock: Clock,
  ) {}

  add({ text, partial, server, ...rest }: ListenLogLine): void {
    const words = { text: text && cut(text, longestText), partial: partial && cut(partial, longestText) };
    const line = { ...withValues({ t: this.clock.now(), ...rest, ...words }), server };
    this.recent = [...this.recent, line].slice(-listenLogMax);
    this.pending.set((lines) => [...lines, line].slice(-listenLogMax));
    if (this.pending.get().length - this.sending.length >= flushAtLines) this.flushIn(0);
    else this.flushIn(urgent.includes(rest.outcome) ? soonMs : laterMs);
  }

  flushIn(ms: number): void {
    if (this.cancelFlush && ms >= laterMs) return;
    this.cancelFlush?.();
    this.cancelFlush = this.clock.after(ms, () => {
      this.cancelFlush = undefined;
      void this.flush();
    });
  }

  async flush(): Promise<void> {
    if (this.sending.length || !this.pending.get().length) return;
    const batch = this.pending.get().slice(-listenLogMax);
    this.sending = batch;
    const servers = [...new Set(batch.map(({ server }) => server))];
    // What fails goes with the next batch.
    await Promise.allSettled(servers.map((server) => this.sendTo(server, batch)));
    this.sending = [];
  }

  private async sendTo(server: string, batch: readonly PendingLine[]): Promise<void> {
    const lines = batch.filter((line) => line.server === server);
    await this.send(
      lines.map(({ server: _, ...line }) => line),
      server,
    );
    // Compared by content: another tab's write replaces the stored lines with copies.
    const sent = new Set(lines.map((line) => JSON.stringify(line)));
    this.pending.set((all) => all.filter((line) => !sent.has(JSON.stringify(line))));
  }
}

const pendingLines = storedStore<PendingLine[]>('mivora.listenLog.pending', validItems(pendingLine), []);
const sendLines = (lines: object[], server: string) => postListenLog(lines, server || currentServerBase());
const pageLog = new ListenLog(pendingLines, sendLines, systemClock);

/** Writes down the outcome of a hearing. */
export function logListen(line: ListenLogLine): void {
  pageLog.add(line);
  pageRecord.__listenLog = pageLog.recent;
}

/** Sends what an earlier visit left, and whatever waits when the page is hidden. Returns a function that stops it. */
export function startListenLog(): () => void {
  if (pendingLines.get().length) pageLog.flushIn(soonMs);
  return onPageVisibility((visible) => !visible && void pageLog.flush());
}

const hearingsBeforeHint = 2;
const shownMs = 9_000;
const quietBetweenHintsMs = 600_000;

/**
 * What is said at once about a round of listening, or about words that did nothing. "echo": they were being read aloud.
 * "permission": a yes or no to one, which needs a tap. "typed": a command to change what the user has typed. "noText": a
 * command for a text, where there is none. "cut": the end of the words may be missing. "unsent": they wait in the box.
 */
const hints = {
  echo: 'composer.handsFree.echo',
  cut: 'composer.wordsCut',
  unsent: 'thread.notSent',
  typed: 'composer.typedStays',
  noText: 'composer.noTextYet',
  ...micFailureTexts,
  permission: 'composer.handsFree.permission',
} as const;

/** How a round of listening ended: with words, with speech that gave none, in silence, or with something to say. */
export type HearingResult = 'words' | 'heardNoWords' | 'nothing' | keyof typeof hints;

type MicHint = 'composer.micHint' | (typeof hints)[keyof typeof hints];

/** The text key of what is said about it at once, if anything. */
export const hintFor = (result: HearingResult): MicHint | undefined =>
  result in hints ? hints[result as keyof typeof hints] : undefined;

/**
 * What a listener has heard. When it comes back empty, the words that it showed last are better than none. Their end may be
 * missing, as it may when the listener has failed: `isCut`.
 */
export function wordsOf({ text, error, brokeOff = false }: QuietListenResult, partial: string) {
  const words = text.trim();
  if (words || error === 'cancelled') return { words, isCut: brokeOff || micFailure(error) !== undefined };
  return { words: partial, isCut: partial !== '' };
}

/** Notices why the user isn't heard: words that are lost once, or again and again, or a microphone that is blocked. */
export function createMicTrouble(clock: Clock) {
  const showing = createStore<MicHint | null>(null);
  let cancelTimer: (() => void) | undefined;
  let withoutWords = 0;
  let shownAt = Number.NEGATIVE_INFINITY;

  function show(hint: MicHint): void {
    cancelTimer?.();
    showing.set(hint);
    cancelTimer = afterVisible(shownMs, () => showing.set(null));
  }

  function note(result: HearingResult): void {
    const hint = hintFor(result);
    if (hint) show(hint);
    if (result !== 'words' && result !== 'heardNoWords') return;
    withoutWords = result === 'words' ? 0 : withoutWords + 1;
    if (result === 'words') showing.set(null);
    if (withoutWords < hearingsBeforeHint || clock.now() - shownAt < quietBetweenHintsMs) return;
    withoutWords = 0;
    shownAt = clock.now();
    show('composer.micHint');
  }
  return { showing, note };
}

const micTrouble = createMicTrouble(systemClock);

/** Counts a round of listening that the user did not cancel. */
export const noteHearingResult = micTrouble.note;

/** The text key of what keeps the user from being heard, if anything. */
export const useMicTroubleHint = () => useStore(micTrouble.showing);
