import { useEffect } from 'react';
import { useThreadPage } from '~/conversation/context/pageContext';
import { postSessionRead, type ReadAnswer } from '~/core/api/conversations/sessionMarks';
import { errorText } from '~/core/model/apiError';
import { tellRead } from '~/core/sessions/changes/tellRead';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { useTranslate } from '~/i18n/runtime';
import { type Store, useStore } from '~/lib/store';
import { markWholeThreadHeard } from './useHeardMarks';

/** When a room tells the others that their messages were read: on opening it, or on replying. */
type ReadMode = 'open' | 'reply';

/** What the server last said about a room's receipts. It is newer than the room's row in the lists. */
type Receipts = Store<ReadAnswer | null>;

const readMode = (mode: string | undefined): ReadMode => (mode === 'reply' ? 'reply' : 'open');

/** `asked` holds if the server only acknowledges the request. */
async function post(receipts: Receipts, body: Parameters<typeof postSessionRead>[0], asked?: ReadAnswer) {
  const before = receipts.get()?.mode;
  const told = await postSessionRead(body);
  const answer = told.mode || !asked ? told : asked;
  // A mode that the user has chosen meanwhile is newer than the answer's.
  const keepChoice = (now: ReadAnswer | null) =>
    now && now.mode !== before ? { ...answer, mode: now.mode, own: now.own } : answer;
  if (answer.mode) receipts.set(keepChoice);
  return answer;
}

/** A room's read receipts: their mode, and the actions that send one or change the mode. */
export function useReadMarks() {
  const t = useTranslate();
  const { session, thread, row, receipts, showNote } = useThreadPage();
  const known = useStore(receipts);
  const theirNewest = useStore(thread.view, ({ messages }) => {
    const newest = messages.at(-1);
    return isRoom(row) && newest?.role === 'assistant' ? newest.id : undefined;
  });
  const mode = readMode(known?.mode ?? row?.read_receipts);

  /** The mode was chosen for this room alone. */
  const own = known?.own ?? Boolean(row?.read_receipts_own);
  const fail = (error: unknown) => showNote({ text: t('thread.read.failed', { why: errorText(error) }), failed: true });
  const showMode = (now: ReadMode) =>
    showNote({ text: t(now === 'open' ? 'thread.read.nowOpen' : 'thread.read.nowReply') });
  return {
    mode,
    own,
    showsMarkRead: mode === 'reply' && theirNewest !== undefined && known?.up_to !== theirNewest,
    /** Resolves to whether the receipt went through. */
    async markRead(): Promise<boolean> {
      // If the server is away, the receipt says so.
      void markWholeThreadHeard(session, thread, () => {});
      const answer = await post(receipts, { session, why: 'button' }, { mode, own, up_to: theirNewest }).catch(fail);
      return answer !== undefined;
    },
    toggle(): void {
      const next = mode === 'open' ? 'reply' : 'open';
      const expected = { mode: next, own: true, up_to: known?.up_to };
      receipts.set(expected);
      post(receipts, { session, mode: next }, expected).then(
        () => showMode(next),
        (error) => {
          receipts.set((now) => (now?.mode === next ? { ...now, mode, own } : now));
          fail(error);
        },
      );
    },
    /** Goes back to the setting for all chats. */
    resetMode(): void {
      post(receipts, { session, mode: 'default' }).then((answer) => showMode(readMode(answer.mode)), fail);
    },
  };
}

/** Reports a room's newest message as opened, as soon as the page is visible. The server decides who is told. */
export function useReadOnOpen(): void {
  const { session, thread, row, receipts } = useThreadPage();
  const id = useStore(thread.view, ({ messages }) => (isRoom(row) ? messages.at(-1)?.id : undefined));
  useEffect(() => {
    if (id === undefined) return;
    const waiting = new AbortController();
    const report = () => {
      if (document.hidden) return;
      waiting.abort();
      void tellRead({ session, id }, () => post(receipts, { session, why: 'open', id }));
    };
    document.addEventListener('visibilitychange', report, { signal: waiting.signal });
    report();
    return () => waiting.abort();
  }, [session, receipts, id]);
}
