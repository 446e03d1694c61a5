import { errorText } from '~/core/net/apiError';
import type { Answer } from '~/core/net/request';
import type { Store } from '~/lib/store';
import { sleep } from '~/lib/time';
import { earlierPage, type fetchConversationLog, fetchEarlierMessages } from './log';
import { mergeAround, messageAtOrBefore, prependMessages } from './messages';
import { readMessages, type ServerMessage, type Spoken } from './messageTypes';
import type { ThreadView } from './state';

const jumpPage = 500;
const jumpPages = 12;
const jumpPauseMs = 60;
const turnPage = 200;
const turnPages = 6;
/** How far before its own time a reply is looked for, when that is all that is known of it. */
const turnSlackS = 3_600;

/** A reply as the speech player names it. */
interface SpokenTurn {
  id?: number;
  at: number;
}

const isSpokenTurn = (spoken: Spoken, { id, at }: SpokenTurn) =>
  id !== undefined && spoken.id !== undefined ? spoken.id === id : Math.abs((spoken.at ?? 0) - at) < 0.01;

const hasTiming = (spoken?: Spoken | null) =>
  Boolean(spoken?.live?.sentences?.length || spoken?.timeline?.sentences?.length);

export type ThreadHistory = ReturnType<typeof threadHistory>;

/** Brings more of a thread onto the page than its server tells by itself: what came earlier, or around one message. */
export function threadHistory(
  session: string,
  view: Store<ThreadView>,
  change: (next: (view: ThreadView) => ThreadView) => void,
  fetchLog: typeof fetchConversationLog,
) {
  const isLoaded = (id: string) => view.get().messages.some((message) => message.id === id);

  /** Whether the server has told the thread, so that more of it can be asked for. */
  const isTold = () => view.get().loaded && !view.get().stale;

  /** Waits up to 10 s for the thread itself; false when it does not come. */
  async function untilTold(): Promise<boolean> {
    for (let tries = 0; tries < 40 && !isTold(); tries += 1) await sleep(250);
    return isTold();
  }

  /** Puts the page before the first loaded message in front. Answers how many messages the page held. */
  async function prepend(limit: number): Promise<number> {
    const first = view.get().messages[0];
    if (!first) return 0;
    const page = await fetchEarlierMessages(session, first.id, limit);
    const fetched = readMessages(page.messages);
    change((before) => {
      const messages = prependMessages(before.messages, fetched);
      // A page that brings nothing new would be asked for again and again.
      return { ...before, messages, older: Boolean(page.older) && messages !== before.messages };
    });
    return fetched.length;
  }

  async function pageBackUntil(found: () => boolean): Promise<void> {
    for (let page = 0; page < jumpPages && !found(); page += 1) {
      if (!view.get().older || !(await prepend(jumpPage))) return;
      await sleep(jumpPauseMs);
    }
  }

  return {
    /** Loads the page before the first loaded message. False when it brought nothing. */
    async loadEarlier(): Promise<boolean> {
      const { earlier, older, messages, stale } = view.get();
      if (earlier.loading || !older || !messages.length || stale) return false;
      const tell = (loading: boolean, error = '') => change((now) => ({ ...now, earlier: { loading, error } }));
      tell(true);
      try {
        const count = await prepend(earlierPage);
        tell(false);
        return count > 0;
      } catch (error) {
        tell(false, errorText(error));
        return false;
      }
    },

    /** Brings a message onto the page. Answers the id to show: its own, or that of the last message of its time. */
    async loadAround(id: string, time: number | null): Promise<string | null> {
      if (isLoaded(id)) return id;
      try {
        const page = await fetchLog(session, {}, { around: id, limit: earlierPage });
        const found = Boolean((page.around as Answer | undefined)?.found);
        const messages = readMessages(page.messages);
        if (found && !page.newer && messages.length) {
          const told = { older: Boolean(page.older), loaded: true, stale: false };
          change((before) => ({ ...before, ...told, messages: mergeAround(before.messages, messages) }));
          return id;
        }
        if (!(await untilTold())) return null;
        if (found) {
          await pageBackUntil(() => isLoaded(id));
          return isLoaded(id) ? id : null;
        }
        if (time === null) return null;
        await pageBackUntil(() => (view.get().messages[0]?.at ?? 0) <= time);
        return messageAtOrBefore(view.get().messages, time)?.id ?? null;
      } catch {
        return null;
      }
    },

    /** Brings the message of a spoken reply onto the page, with the timing of its sentences. False when it has none. */
    async loadTurn(turn: SpokenTurn): Promise<boolean> {
      const isTurn = ({ spoken }: ServerMessage) => Boolean(spoken && isSpokenTurn(spoken, turn));
      const find = () => view.get().messages.find(isTurn);
      const earliest = turn.id === undefined ? turn.at - turnSlackS : Number.NEGATIVE_INFINITY;
      if (!isTold()) return false;
      try {
        for (let page = 0; page < turnPages && !find(); page += 1) {
          const { older, messages } = view.get();
          if (!older || (messages[0]?.at ?? 0) <= earliest) break;
          if (!(await prepend(turnPage))) return false;
        }
        const message = find();
        if (!message) return false;
        if (hasTiming(message.spoken)) return true;
        const page = await fetchLog(session, {}, { around: message.id, limit: 3 });
        const spoken = readMessages(page.messages).find(isTurn)?.spoken;
        if (!spoken) return false;
        change((before) => ({
          ...before,
          messages: before.messages.map((known) => (known.id === message.id ? { ...known, spoken } : known)),
        }));
        return hasTiming(spoken);
      } catch {
        return false;
      }
    },
  };
}
