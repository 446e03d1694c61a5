import { useEffect, useEffectEvent, useRef } from 'react';
import { ShownByPage } from '~/composer/ask/AskAboutBar';
import { askAboutDoc, type DocRecord, fetchDoc, fetchDocIfChanged, undoDocEdit } from '~/core/api/organiser/docs';
import { baseName } from '~/core/model/sharedFiles';
import { usePageServer } from '~/core/net/pageServer';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { useTranslate } from '~/i18n/runtime';
import { useVisiblePoller } from '~/lib/async/poller';
import { useAction } from '~/lib/async/useAction';
import type { Load } from '~/lib/async/useLoad';
import { useReadOnReturn } from '~/lib/async/useReadOnReturn';
import { useTimedState } from '~/lib/clock';
import { sameJson } from '~/lib/data/records';
import { afterVisible, failureMs } from '~/lib/dom/visibility';
import { createStore, useStore } from '~/lib/store';
import { documentTexts, findText, type SourceText } from './markdownBlocks';

/** The changes for which an agent needs no words. */
export type ParagraphChange = 'shorten' | 'expand' | 'plainer' | 'delete';

const pollMs = 5_000;
/** An agent may take this long, and several changes may be on their way. */
const watchMs = 600_000;

/** When a change was last asked for, in ms, by document. Whoever has looked at its chat and comes back still sees it land. */
const changesAsked = createStore<Record<string, number | undefined>>({});

export const hasSelection = () => getSelection()?.isCollapsed === false;

/** Has an agent change paragraphs of a document, shows the new text once it is there, and undoes the last change. */
export function useDocEdits(path: string, doc: Load<DocRecord>) {
  const t = useTranslate();
  const server = usePageServer();
  const action = useAction();
  const [awaited, setAwaited] = useTimedState<{ session: string; isRewrite: boolean; textBefore: string }>(watchMs);
  const key = `${serverKeyAt(server)} ${path}`;
  const askedAt = useStore(changesAsked, (all) => all[key]);

  const { error, note } = action;
  const clearOutcome = useEffectEvent(() => action.setNote());
  useEffect(() => (error || note ? afterVisible(failureMs, () => clearOutcome()) : undefined), [error, note]);

  /** The time of the last text of which nothing more is to come. */
  const settledAt = useRef(0);
  const noteAsked = (at?: number) => changesAsked.set((all) => ({ ...all, [key]: at }));
  const watch = () => {
    settledAt.current = 0;
    noteAsked(Date.now());
  };
  const refresh = async (signal: AbortSignal) => {
    const { unchanged, ...latest } = await fetchDocIfChanged(path, settledAt.current, { server, signal });
    if (Date.now() - (askedAt ?? 0) > watchMs) noteAsked();
    if (unchanged) return;
    if (hasSelection()) {
      // What is selected stays, and a new text shows soon after that.
      if (askedAt === undefined && latest.mtime !== doc.data?.mtime) watch();
      return;
    }
    // The edit may be recorded only after the text was written, so a new text is read twice.
    if (latest.mtime === doc.data?.mtime) settledAt.current = latest.mtime;
    if (latest.text !== awaited?.textBefore) setAwaited();
    if (!sameJson(latest, doc.data)) doc.setData(latest);
  };
  useVisiblePoller(refresh, () => pollMs, askedAt !== undefined, [askedAt]);
  useReadOnReturn(refresh, askedAt === undefined);

  const send = async (change: ParagraphChange | 'rewrite', paragraph: SourceText, text = '') => {
    const latest = await fetchDoc(path, { server });
    doc.setData(latest);
    const line = findText(paragraph, documentTexts(latest.text))?.line;
    if (line === undefined) throw new ShownByPage(t('doc.paragraphGone'));
    try {
      const answer = await askAboutDoc(path, { action: change, text, line }, { server });
      const { session } = answer;
      if (session) setAwaited({ session, isRewrite: change === 'rewrite', textBefore: latest.text });
      return answer;
    } finally {
      // It may land although its answer was lost. The first poll must know what it waits for.
      watch();
    }
  };

  return {
    /** What runs: a change, or "undo". */
    running: action.running,
    outcome: { error, note },
    /** The chat that makes a change whose text isn't there yet. */
    awaited,
    lastEdit: doc.data?.last_edit,
    rewrite: (paragraph: SourceText, words: string) => send('rewrite', paragraph, words),
    change: (change: ParagraphChange, paragraph: SourceText) =>
      action.run(change, async () => {
        const { session } = await send(change, paragraph);
        if (session) rememberThreadServer(session, server);
        else action.setNote(t('org.sentToHost'));
      }),
    undo: ({ sha, subject }: NonNullable<DocRecord['last_edit']>) =>
      action.run('undo', async () => {
        // A refusal, too, means that there may be something newer to read.
        const { undone } = await undoDocEdit(path, sha, { server }).finally(watch);
        // Until the document is read again, there is nothing known that could be undone.
        doc.setData((data) => ({ ...data, last_edit: undefined }));
        action.setNote(t('doc.undone', { subject: undone || subject || baseName(path) }));
      }),
  };
}

export type DocEdits = ReturnType<typeof useDocEdits>;
