import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import { fetchConversationLog } from '~/core/api/conversations/log';
import { readMessages, type ServerMessage } from '~/core/model/messageTypes';
import type { SessionRow } from '~/core/model/sessionRow';
import { mergedStore } from '~/core/servers/serverStore';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';
import { previewText } from './previewText';

const cutLength = 280;
const ellipsis = /(…|\.\.\.)$/;

const openRows = mergedStore<ReadonlySet<string>>(new Set());
/** Each full text, with the recap that it was fetched for: it is out of date once the row has another. */
const fullTexts = mergedStore<ReadonlyMap<string, { recap: string; text: string }>>(new Map());

/** Whether a row shows its latest message. It stays open when the list is entered again. */
export const useLatestOpen = (session: string) => useStore(openRows, (open) => open.has(session));

export function toggleLatest(session: string): void {
  const open = new Set(openRows.get());
  if (!open.delete(session)) open.add(session);
  openRows.set(open);
}

/** Whether the server has shortened a recap. */
const isCutShort = (recap: string) => recap.length >= cutLength || ellipsis.test(recap);

const longerText = (recap: string, full = '') => (full.length > recap.replace(ellipsis, '').length ? full : recap);

/** The whole message behind a recap, once it has been fetched. */
const useFullText = (session: string, recap: string) =>
  useStore(fullTexts, (texts) => {
    const known = texts.get(session);
    return known?.recap === recap ? known.text : undefined;
  });

const textOf = ({ parts }: ServerMessage) =>
  parts
    .map((part) => (part.type === 'text' ? part.text.trim() : ''))
    .filter(Boolean)
    .join('\n\n');

/** Fetches the whole message behind a recap. After a failure the recap stays. */
async function fetchLatestText(session: string, recap: string): Promise<void> {
  const log = await fetchConversationLog(session, undefined, { limit: 1 }).catch(() => undefined);
  const text = log && readMessages(log.messages).map(textOf).findLast(Boolean);
  if (text) fullTexts.set((texts) => new Map(texts).set(session, { recap, text }));
}

interface LatestMessageProps {
  row: SessionRow;
  recap: string;
}

/** A row's latest message: a few lines, and all of it on request. */
export function LatestMessage({ row, recap }: LatestMessageProps) {
  const { session } = row;
  const t = useTranslate();
  const box = useRef<HTMLParagraphElement>(null);
  const [more, setMore] = useState(false);
  const [overflows, setOverflows] = useState(false);
  const full = useFullText(session, recap);
  const text = longerText(recap, full);
  const hasUnfetchedRest = isCutShort(recap) && full === undefined;

  useLayoutEffect(() => {
    if (text && !more && box.current) setOverflows(box.current.scrollHeight - box.current.clientHeight > 1);
  }, [text, more]);

  function toggle() {
    setMore(!more);
    if (!more && hasUnfetchedRest) void fetchLatestText(session, recap);
  }

  function toggleByKey(event: KeyboardEvent) {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    toggle();
  }

  const expandable = more || overflows || hasUnfetchedRest;
  const asButton = { role: 'button', tabIndex: 0, 'aria-expanded': more, onClick: toggle, onKeyDown: toggleByKey };
  return (
    <div className="row-latest">
      <p ref={box} className={classNames('row-latest-text', more && 'whole')} {...(expandable && asButton)}>
        {previewText(text, row)}
      </p>
      {expandable && (
        <Key look="link" onClick={toggle}>
          {t(more ? 'threads.showLess' : 'threads.showMore')}
        </Key>
      )}
    </div>
  );
}
