import { useEffect, useState } from 'react';
import { useThreadPage } from '~/conversation/context/pageContext';
import { type SpeechCommandAnswer, type SpeechNow, sendSpeechCommand } from '~/core/api/speech/speech';
import type { ServerMessage } from '~/core/model/messageTypes';
import { serverOf } from '~/core/net/routing/threadServers';
import type { LiveThread } from '~/core/thread/LiveThread';
import { isSpokenTurn } from '~/core/thread/spoken/sentenceTimeline';
import type { Id } from '~/lib/data/fields';
import { createStore, type ReadableStore, useStore } from '~/lib/store';
import { type Clock, systemClock } from '~/lib/time';
import { speech } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { isSpeechHere } from './speechFacts';

const replayKeepWindowMs = 5_000;
const longestWaitMs = 20_000;

export interface KeepReadingDeps {
  session: string;
  clock: Clock;
  speech: ReadableStore<{ now: SpeechNow | null }>;
  thread: ReadableStore<{ messages: ServerMessage[]; liveId: string | null }>;
  /** These resolve to null when the request failed. */
  keepReading(): Promise<SpeechCommandAnswer | null>;
  replay(id: Id, sentence: number): Promise<SpeechCommandAnswer | null>;
  stop(): void;
}

interface KeepReadingState {
  on: boolean;
  busy: boolean;
  /** The reply that was being read during the last send, and the id of that send. */
  sent: { message: string; key: string } | null;
}

/** The switch that decides whether a reply goes on being read when the user sends a message, also just afterwards. */
export class KeepReading {
  readonly state = createStore<KeepReadingState>({ on: false, busy: false, sent: null });
  private replayed?: { message: string; at: number };
  /** Set while we wait for the server to say where the interrupted reply stopped. */
  private cancelWait?: () => void;

  constructor(private readonly deps: KeepReadingDeps) {}

  /** Follows the speech and the thread. Returns a function that stops it. */
  start(): () => void {
    const stops = [
      this.deps.speech.subscribe(() => this.hasMovedOn() && this.close()),
      this.deps.thread.subscribe(() => this.cancelWait && void this.resume()),
      () => this.endWait(),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }

  /** Call before a send. Returns whether the reading goes on, and a function to call once the send has succeeded. */
  beforeSend(): { keep: boolean; sent: (sendId: string) => void } {
    const isHere = isSpeechHere(this.now, this.deps.session);
    const { replayed } = this;
    const recent = replayed && this.deps.clock.now() - replayed.at < replayKeepWindowMs ? replayed.message : undefined;
    const message = isHere ? this.deps.thread.get().messages.findLast((one) => this.isBeingRead(one))?.id : recent;
    this.replayed = undefined;
    this.close();
    return {
      keep: this.state.get().on && (isHere || recent !== undefined),
      sent: (key) => this.update({ sent: message === undefined ? null : { message, key } }),
    };
  }

  toggle = async (): Promise<void> => {
    const { busy, sent, on: wasOn } = this.state.get();
    if (busy) return;
    this.update({ on: !wasOn });
    if (!sent) return;
    if (this.hasMovedOn()) return this.close();
    if (this.cancelWait) return this.endWait();
    if (wasOn) return this.readsNewerReply() ? undefined : this.deps.stop();

    const message = this.message;
    const isStillRead = message && this.now?.live && this.isBeingRead(message);
    if (isStillRead && (await this.whileBusy(this.deps.keepReading()))?.lifted) return;
    if (this.state.get().sent !== sent) return;
    this.cancelWait = this.deps.clock.after(longestWaitMs, () => this.endWait());
    await this.resume();
  };

  private get now(): SpeechNow | null {
    return this.deps.speech.get().now;
  }

  private get message(): ServerMessage | undefined {
    const id = this.state.get().sent?.message;
    return id === undefined ? undefined : this.deps.thread.get().messages.findLast((message) => message.id === id);
  }

  private isLive = ({ id, spoken }: ServerMessage) => Boolean(spoken?.live) || id === this.deps.thread.get().liveId;

  private isBeingRead = (message: ServerMessage) =>
    this.now?.turn ? isSpokenTurn(message, this.now) : this.isLive(message);

  private readsOtherTurn(): boolean {
    const { now, message } = this;
    return Boolean(now?.live && now.turn && message && !isSpokenTurn(message, now));
  }

  /** The player has gone on to a later reply of this thread, usually the answer to the send. */
  private readsNewerReply(): boolean {
    return this.readsOtherTurn() && isSpeechHere(this.now, this.deps.session) && !this.now?.replay;
  }

  /** The player reads another thread, or replays something else. */
  private hasMovedOn = () => this.readsOtherTurn() && !this.readsNewerReply();

  /** Replays the interrupted reply from where it stopped, if that is known by now. */
  private async resume(): Promise<void> {
    const { message } = this;
    const { id, resume } = message?.spoken ?? {};
    if (!message || id === undefined || !resume || this.isLive(message)) return;
    this.endWait();
    const answer = await this.whileBusy(this.deps.replay(id, resume.sentence));
    if (answer && !answer.error) this.replayed = { message: message.id, at: this.deps.clock.now() };
  }

  private whileBusy<T>(request: Promise<T>): Promise<T> {
    this.update({ busy: true });
    return request.finally(() => this.update({ busy: false }));
  }

  private endWait(): void {
    this.cancelWait?.();
    this.cancelWait = undefined;
  }

  private close(): void {
    this.endWait();
    if (this.state.get().sent) this.update({ sent: null });
  }

  private update(change: Partial<KeepReadingState>): void {
    this.state.set((state) => ({ ...state, ...change }));
  }
}

const createKeepReading = (session: string, thread: LiveThread) =>
  new KeepReading({
    session,
    clock: systemClock,
    speech: speech.state,
    thread: thread.view,
    keepReading: () => sendSpeechCommand('keep-reading', undefined, { session }, serverOf(session)).catch(() => null),
    // biome-ignore lint/suspicious/noThenProperty: the server's name for the field
    replay: (id, sentence) => speech.replayId(id, sentence, { then: 'next', session }),
    stop: () => void speech.ctl('stop'),
  });

/** The keep-reading switch of a thread page. */
export function useKeepReading(session: string, thread: LiveThread): KeepReading {
  const [keepReading] = useState(() => createKeepReading(session, thread));
  useEffect(() => keepReading.start(), [keepReading]);
  return keepReading;
}

/** The switch as the player shows it: after a send that interrupted a reply, or while one is being read. */
export function useKeepControl() {
  const { session, keepReading } = useThreadPage();
  const { state, toggle } = keepReading;
  const { on, busy, sent } = useStore(state);
  const isHere = useSpeech(({ now }) => isSpeechHere(now, session));
  if (sent) return { on, busy, toggle, sent: true, sentKey: sent.key };
  return isHere ? { on, toggle } : undefined;
}
