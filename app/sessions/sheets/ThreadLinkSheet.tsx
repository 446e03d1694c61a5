import { Check, Link, ListTodo, MessagesSquare, Plus, TriangleAlert } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { fetchOrgTodos, isOrgHeading, type OrgHeading } from '~/core/api/organiser/org';
import { serverOf } from '~/core/net/routing/threadServers';
import type { PickEntry } from '~/core/sessions/drafts/picker';
import { threadLink } from '~/core/sessions/rows/knownSessions';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { copyText } from '~/lib/dom/copyText';
import { ChoiceMenu, ChoiceSheet } from '~/sessions/ChoiceSheet';
import { PillChoice } from '~/sessions/PillChoice';
import { OrgStateBadge } from '~/shell/controls/OrgStateBadge';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { ThreadPickBar } from './ThreadPickBar';
import { usePickList } from './usePickList';
import './sheets.css';

const typingPauseMs = 250;

interface TodoItemsProps {
  /** The thread that is linked. Its server is the one that keeps the link. */
  session: string;
  query: string;
  /** The thread's title, which names a new to-do while nothing is typed. */
  title: string;
  onPick?: (todo: OrgHeading) => void;
  onNew?: (title: string) => void;
}

/** The link sheet's menu items for a new to-do and for those that match the query. */
function TodoItems({ session, query, title, onPick, onNew }: TodoItemsProps) {
  const t = useTranslate();
  const found = useLoad([query], (signal) => fetchOrgTodos(query, { signal, server: serverOf(session) }), {
    debounceMs: query ? typingPauseMs : 0,
    keepPrevious: 'briefly',
  });
  const todos = found.data?.items.filter(isOrgHeading);
  const newTitle = query.trim() || title;
  return (
    <>
      {onNew && (
        <MenuItem onClick={() => onNew(newTitle)}>
          <Plus size="1.1em" aria-hidden />
          {t('thread.newTodo', { title: newTitle })}
        </MenuItem>
      )}
      {found.error && <LoadState of={found} />}
      {todos?.map((todo) => (
        <MenuItem key={`${todo.path}:${todo.at}`} onClick={() => onPick?.(todo)}>
          <span className="choice-text">{todo.title}</span> <OrgStateBadge state={todo.state} />
        </MenuItem>
      ))}
      {todos?.length === 0 && <p className="link-none hint">{t('thread.noTodoByName')}</p>}
    </>
  );
}

const doneAfterMs = 700;

const looks = {
  idle: { Icon: Link, label: 'thread.copyLink' },
  copied: { Icon: Check, label: 'thread.linkCopied' },
  failed: { Icon: TriangleAlert, label: 'thread.copyFailed' },
} as const;

/** Copies a thread's link. It says so for a moment before it calls `onDone`. */
function CopyLinkItem({ session, onDone }: { session: string; onDone: () => void }) {
  const t = useTranslate();
  const [state, setState] = useState<keyof typeof looks>('idle');
  const finish = useEffectEvent(onDone);
  useEffect(() => {
    if (state !== 'copied') return;
    const timer = setTimeout(() => finish(), doneAfterMs);
    return () => clearTimeout(timer);
  }, [state]);

  const copy = async () => setState((await copyText(await threadLink(session))) ? 'copied' : 'failed');
  const { Icon, label } = looks[state];
  return (
    <MenuItem onClick={copy}>
      <Icon size="1.1em" aria-hidden />
      <span aria-live="polite">{t(label)}</span>
    </MenuItem>
  );
}

/** Inserting another thread here, sending this one to another, or linking this one to a to-do. */
type Mode = 'insert' | 'send' | 'todo';

interface ThreadLinkSheetProps {
  title: string;
  session: string;
  /** The server that will get what is inserted here, for a new chat. When absent: the thread's own. */
  server?: string;
  /** Lets the user switch between inserting, which comes first, and sending. */
  both?: boolean;
  /** Other words for the send way, for a screen that sends something else than a thread. */
  send?: { way: string; title: string };
  onPick: (target: PickEntry | 'new', inserting: boolean) => void;
  /** Without it no to-dos are offered. */
  onPickTodo?: (todo: OrgHeading) => void;
  onNewTodo?: (title: string) => void;
  onClose: () => void;
}

function headingOf(t: Translate, mode: Mode, { title, send }: ThreadLinkSheetProps): string {
  if (mode === 'todo') return t('thread.linkTodoTitle', { title });
  if (mode === 'insert') return t('thread.insertWhereTyping');
  return send?.title ?? t('thread.shareTitleInto', { title });
}

/** Picks a thread to mention here, or a thread or to-do in which to mention this one. */
export function ThreadLinkSheet(props: ThreadLinkSheetProps) {
  const { title, session, server = serverOf(session), both, send } = props;
  const { onPick, onPickTodo, onNewTodo, onClose } = props;
  const t = useTranslate();
  const [mode, setMode] = useState<Mode>(both ? 'insert' : 'send');
  const inserting = mode === 'insert';
  // Unlike a reference, words mean the same on every server.
  const sendsWords = send !== undefined && !inserting;
  const { shown, isNarrowed, filter, showMore, load, bar } = usePickList(
    (row) => row.session !== session,
    sendsWords ? undefined : server,
  );
  const { query, setQuery } = bar;
  const label = t(both ? 'thread.linkThread' : 'thread.shareInto');
  const toggleTodos = () => {
    setMode(mode === 'todo' ? 'send' : 'todo');
    setQuery('');
  };
  const ways = [
    { value: 'insert', label: t('thread.linkIntoHere') },
    { value: 'send', label: send?.way ?? t('thread.linkSendThis') },
  ] as const;
  const TodoIcon = mode === 'todo' ? MessagesSquare : ListTodo;

  return (
    <ChoiceSheet label={label} className="link-sheet" onClose={onClose}>
      {both && (
        <PillChoice
          label={t('thread.linkWay')}
          value={inserting ? 'insert' : 'send'}
          options={ways}
          onChange={setMode}
        />
      )}
      <p className="hint">{headingOf(t, mode, props)}</p>
      {mode === 'todo' ? (
        <input
          className="input"
          type="search"
          aria-label={t('thread.findTodo')}
          placeholder={t('thread.findTodo')}
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
      ) : (
        <ThreadPickBar id="share-sheet-find" placeholder={t('thread.findThread')} {...bar} />
      )}
      <div className="link-list">
        <ChoiceMenu label={label}>
          {onPickTodo && !inserting && (
            <MenuItem onClick={toggleTodos}>
              <TodoIcon size="1.1em" aria-hidden />
              {t(mode === 'todo' ? 'thread.linkThreadsBack' : 'thread.linkTodo')}
            </MenuItem>
          )}
          {mode === 'send' && !send && (
            <>
              <CopyLinkItem session={session} onDone={onClose} />
              <MenuItem onClick={() => onPick('new', false)}>
                <Plus size="1.1em" aria-hidden />
                {t('thread.newChat')}
              </MenuItem>
            </>
          )}
          {mode === 'todo' ? (
            <TodoItems session={session} query={query} title={title} onPick={onPickTodo} onNew={onNewTodo} />
          ) : (
            <SortedKeys>
              {shown.map((entry) => (
                <MenuItem key={entry.session} onClick={() => onPick(entry, inserting)}>
                  <span className="choice-text">
                    {entry.title} <span className="hint">{entry.detail}</span>
                  </span>
                </MenuItem>
              ))}
            </SortedKeys>
          )}
          {mode !== 'todo' && showMore && <MenuItem onClick={showMore}>{t('threads.showMore')}</MenuItem>}
          {mode !== 'todo' && (
            <LoadState of={load} empty={isNarrowed && shown.length === 0} typed={query} filtered={filter} />
          )}
        </ChoiceMenu>
      </div>
    </ChoiceSheet>
  );
}
