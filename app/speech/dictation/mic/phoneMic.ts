import { useEffect, useRef, useState } from 'react';
import { askPhoneMic, cancelMicAsk, fetchMicAsk } from '~/core/api/speech/micAsk';
import { errorText, statusOf } from '~/core/model/apiError';
import { canBorrowMic } from '~/core/native/speech/canListen';
import { threadPath } from '~/core/net/links/threadLinks';
import { usePageServer } from '~/core/net/pageServer';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { translate } from '~/i18n/runtime';
import { type Poller, startPoller } from '~/lib/async/poller';
import type { Id } from '~/lib/data/fields';
import { createStore, useStore } from '~/lib/store';
import { type Clock, systemClock } from '~/lib/time';
import { type Followed, useFollow } from '~/shell/notices/useFollow';

const pollMs = 2_000;
const untakenMs = 90_000;
const takenMs = 180_000;

export interface PhoneMicState {
  asking: boolean;
  /** A request waits for the phone, or for its words. */
  open: boolean;
  /** The phone is listening. */
  taken: boolean;
  error: string;
}

const idle: PhoneMicState = { asking: false, open: false, taken: false, error: '' };

interface PhoneMicDeps {
  clock: Clock;
  askPhoneMic: typeof askPhoneMic;
  fetchMicAsk: typeof fetchMicAsk;
  cancelMicAsk: typeof cancelMicAsk;
}

/** The conversation that asks. */
interface Asker {
  session?: string;
  /** Its server. */
  server: string;
  /** The id of the user's newest message, "none" without one; empty while it is on its way. */
  lastOwnMessageId: string;
  /** Goes to the conversation that the phone's words have begun. */
  openChat(session: string, server: string): void;
}

/** Asks the user's phone to listen for a conversation, and follows that request until its words arrive. */
export class PhoneMicAsk {
  readonly state = createStore(idle);
  private asker?: Asker;
  private id?: Id;
  /** Only the server that was asked knows the request. */
  private server = '';
  private run = new AbortController();
  private poller?: Poller;
  private cancelFirstPoll?: () => void;
  private cancelGiveUp?: () => void;

  constructor(private readonly deps: PhoneMicDeps) {}

  /** Takes how the conversation stands now. A new message of the user's means that the words have arrived. */
  follow(asker: Asker): void {
    const { lastOwnMessageId: before = '' } = this.asker ?? {};
    // Without an id, one that was sent before was still on its way.
    const isNew = before !== '' && asker.lastOwnMessageId !== '' && asker.lastOwnMessageId !== before;
    this.asker = asker;
    if (isNew && this.id !== undefined) this.cancel();
  }

  ask = async (): Promise<void> => {
    if (this.state.get().asking || !this.asker) return;
    this.cancel();
    const { signal } = this.run;
    const { session, server } = this.asker;
    this.server = server;
    this.state.set({ ...idle, asking: true });
    try {
      const id = (await this.deps.askPhoneMic(session, server)).ask?.id;
      if (id === undefined) throw new Error(translate('settings.unclearAnswer'));
      if (!signal.aborted) this.open(id);
    } catch (error) {
      if (!signal.aborted) this.state.set({ ...idle, error: errorText(error) });
    }
  };

  /** Withdraws the request. */
  cancel = (): void => {
    if (this.id !== undefined) this.deps.cancelMicAsk(this.id, { server: this.server }).catch(() => {});
    this.close();
  };

  dismiss = (): void => this.state.set((now) => ({ ...now, error: '' }));

  /** Stops following the request, without telling the server. */
  close = (): void => {
    this.id = undefined;
    this.run.abort();
    this.run = new AbortController();
    this.poller?.stop();
    this.cancelFirstPoll?.();
    this.cancelGiveUp?.();
    this.state.set(idle);
  };

  private open(id: Id): void {
    this.id = id;
    this.cancelFirstPoll = this.deps.clock.after(pollMs, () => {
      this.poller = startPoller(
        (signal) => this.poll(id, signal),
        () => pollMs,
      );
    });
    this.wait(false);
  }

  private wait(taken: boolean): void {
    this.cancelGiveUp?.();
    this.cancelGiveUp = this.deps.clock.after(taken ? takenMs : untakenMs, this.close);
    this.state.set({ ...idle, open: true, taken });
  }

  private async poll(id: Id, signal: AbortSignal): Promise<void> {
    try {
      const { ask } = await this.deps.fetchMicAsk(id, { server: this.server, signal });
      if (signal.aborted || !ask) return;
      if (ask.chat && !this.asker?.session) {
        this.close();
        this.asker?.openChat(ask.chat, this.server);
      } else if (ask.taken && !this.state.get().taken) this.wait(true);
    } catch (error) {
      if (!signal.aborted && statusOf(error) === 404) this.close();
    }
  }
}

export interface PhoneMicBorrow extends PhoneMicState, Pick<PhoneMicAsk, 'ask' | 'cancel' | 'dismiss'> {
  /** This device asks the phone to listen, and does not listen itself. */
  borrow: boolean;
  /** False until the device has said whether it borrows. */
  isKnown: boolean;
}

/**
 * Lets a device without a microphone have the user speak on their phone. `lastOwnMessageId` is the id of the newest message
 * that the user wrote in this conversation (not one from a peer): "none" without one, empty while it is on its way.
 */
export function usePhoneMicBorrow(session: string | undefined, lastOwnMessageId: string): PhoneMicBorrow {
  const follow = useFollow();
  const begun = useRef<Followed>(undefined);
  const server = usePageServer();
  const [request] = useState(() => new PhoneMicAsk({ clock: systemClock, askPhoneMic, fetchMicAsk, cancelMicAsk }));
  const [borrow, setBorrow] = useState<boolean>();

  useEffect(() => void canBorrowMic().then(setBorrow), []);
  useEffect(() => request.close, [request]);
  useEffect(() => {
    const openChat = (chat: string, server: string) => {
      rememberThreadServer(chat, server);
      // Whoever writes meanwhile stays with their words.
      begun.current?.goTo({ path: threadPath(chat), offer: translate('composer.phoneMic.begun') });
    };
    request.follow({ session, server, lastOwnMessageId, openChat });
  }, [request, session, server, lastOwnMessageId]);

  const { cancel, dismiss } = request;
  const ask = () => {
    begun.current = follow();
    return request.ask();
  };
  return { ...useStore(request.state), borrow: borrow ?? false, isKnown: borrow !== undefined, ask, cancel, dismiss };
}
