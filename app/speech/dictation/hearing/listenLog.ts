import * as v from 'valibot';
import { postListenLog } from '~/core/api/speech/voiceInput';
import { pageRecord } from '~/core/native/pageHooks';
import type { QuietListenResult } from '~/core/native/speech/listen';
import { validItems } from '~/lib/data/schema';
import { onPageVisibility } from '~/lib/dom/visibility';
import { type Store, storedStore } from '~/lib/store';
import { type Clock, systemClock } from '~/lib/time';

const listenLogMax = 200;
const flushAtLines = 20;
const soonMs = 5_000;
const laterMs = 60_000;
const longestText = 400;

/** The outcome of one hearing. The fields of `listenStats` may stand beside these. */
export interface ListenLogLine {
  t?: number;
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
}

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

/** Sends the outcomes of hearings to the server in batches, and keeps those that have not arrived. */
export class ListenLog {
  /** The newest lines, sent or not. */
  recent: object[] = [];
  private cancelFlush?: () => void;
  /** The lines on their way. They stay in `pending` until they have arrived, so that a reload does not lose them. */
  private sending: object[] = [];

  constructor(
    private readonly pending: Store<object[]>,
    private readonly send: (lines: object[]) => Promise<unknown>,
    private readonly clock: Clock,
  ) {}

  add({ text, partial, t = this.clock.now(), ...rest }: ListenLogLine): void {
    const line = withValues({ t, ...rest, text: text?.slice(0, longestText), partial: partial?.slice(0, longestText) });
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
    const sent = new Set(this.pending.get().map((line) => JSON.stringify(line)));
    try {
      await this.send(batch);
      // Compared by content: another tab's write replaces the stored lines with copies.
      this.pending.set((lines) => lines.filter((line) => !sent.has(JSON.stringify(line))));
    } catch {
      // The lines go with the next batch.
    }
    this.sending = [];
  }
}

const pendingLines = storedStore<object[]>('mivora.listenLog.pending', validItems(v.looseObject({})), []);
const pageLog = new ListenLog(pendingLines, postListenLog, systemClock);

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
