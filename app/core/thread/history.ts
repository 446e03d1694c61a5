import { earlierPage, type fetchConversationLog, fetchEarlierMessages } from '~/core/api/conversations/log';
import { errorText } from '~/core/model/apiError';
import { mergeAround, messageAtOrBefore, prependMessages } from '~/core/model/messages';
import { readMessages, type ServerMessage, type Spoken } from '~/core/model/messageTypes';
import type { Answer } from '~/core/net/request';
import type { Store } from '~/lib/store';
import { sleep } from '~/lib/time';
import { isSpokenTurn, type SpokenTurn } from './spoken/sentenceTimeline';
import type { ThreadContent } from './state';

const jumpPage = 500;
const jumpPages = 12;
const jumpPauseMs = 60;
const turnPage = 200;
const turnPages = 6;
/** How far back to search for a reply that is known only by its time. */
const turnSlackS = 3_600;

const hasTiming = (spoken?: Spoken | null) =>
  Boolean(spoken?.live?.sentences?.length || spoken?.timeline?.sentences?.length);

export type ThreadHistory = ReturnType<typeof threadHistory>;

/** Loads messages beyond those that the server pushes: earlier pages, or the page around one message. */
export function threadHistory(
  session: string,
  view: Store<ThreadContent>,
  change: (next: (view: ThreadContent) => ThreadContent) => void,
  fetchLog: typeof fetchConversationLog,
) {
  const isLoaded = (id: string) => view.get().messages.some((message) => message.id === id);

  /** Whether the thread has loaded from the server, so that more pages can be requested. */
  const hasServerData = () => view.get().loaded && !view.get().stale;

  /** Waits up to 10 s for the thread to load; false on timeout. */
  async function waitUntilLoaded(): Promise<boolean> {
    for (let tries = 0; tries < 40 && !hasServerData(); tries += 1) await sleep(250);
    return hasServerData();
  }

  /** Prepends the page before the first loaded message. Returns the page's message count. */
  async function prepend(limit: number): Promise<number> {
    const first = view.get().messages[0];
    if (!first) return 0;
    const page = await fetchEarlierMessages(session, first.id, limit);
    const fetched = readMessages(page.messages);
    change((before) => {
      // The list has another start by now (a second page, a new snapshot, a seal), which this page does not adjoin.
      if (before.messages[0]?.id !== first.id) return before;
      const messages = prependMessages(before.messages, fetched);
      // Stop paging if nothing is new, or the same page would be requested forever.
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
    /** Loads the page before the first loaded message. False if it was empty. */
    async loadEarlier(): Promise<boolean> {
      const { earlier, older, messages, stale } = view.get();
      if (earlier.loading || !older || !messages.length || stale) return false;
      const setEarlier = (loading: boolean, error = '') => change((now) => ({ ...now, earlier: { loading, error } }));
      setEarlier(true);
      try {
        const count = await prepend(earlierPage);
        setEarlier(false);
        return count > 0;
      } catch (error) {
        setEarlier(false, errorText(error));
        return false;
      }
    },

    /**
     * Loads a message. Returns the id to show: its own, or that of the last message at or before its time; null when
     * there is neither. Rejects when a request fails. It ends early once nobody waits for the message any more.
     */
    async loadAround(id: string, time: number | null, isWanted = () => true): Promise<string | null> {
      if (isLoaded(id)) return id;
      const page = await fetchLog(session, {}, { around: id, limit: earlierPage });
      const found = Boolean((page.around as Answer | undefined)?.found);
      const messages = readMessages(page.messages);
      if (found && !page.newer && messages.length) {
        const paging = { older: Boolean(page.older), loaded: true, stale: false };
        change((before) => ({ ...before, ...paging, messages: mergeAround(before.messages, messages) }));
        return id;
      }
      if (!(await waitUntilLoaded())) return null;
      if (found) {
        await pageBackUntil(() => isLoaded(id) || !isWanted());
        return isLoaded(id) ? id : null;
      }
      if (time === null) return null;
      await pageBackUntil(() => (view.get().messages[0]?.at ?? 0) <= time || !isWanted());
      return messageAtOrBefore(view.get().messages, time)?.id ?? null;
    },

    /** Loads a spoken reply's message with its sentence timing. False if it has no timing. */
    async loadTurn(turn: SpokenTurn): Promise<boolean> {
      const isTurn = (message: ServerMessage) => isSpokenTurn(message, { turn });
      const find = () => view.get().messages.find(isTurn);
      const earliest = turn.id === undefined ? turn.at - turnSlackS : Number.NEGATIVE_INFINITY;
      if (!hasServerData()) return false;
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
