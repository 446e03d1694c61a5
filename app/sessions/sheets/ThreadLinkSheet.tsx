import { ListTodo, MessagesSquare, Plus } from 'lucide-react';
import { useState } from 'react';
import type { OrgHeading } from '~/core/api/organiser/org';
import { type PickEntry, pickableConversations, pickConversations, readPickView } from '~/core/sessions/drafts/picker';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { ChoiceMenu, ChoiceSheet } from '~/sessions/ChoiceSheet';
import { PillChoice } from '~/sessions/PillChoice';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { CopyLinkItem } from './CopyLinkItem';
import { ThreadPickBar } from './ThreadPickBar';
import { TodoItems } from './TodoItems';
import './sheets.css';

const maxThreads = 40;

/** Inserting another thread here, sending this one to another, or linking this one to a to-do. */
type Mode = 'insert' | 'send' | 'todo';

interface ThreadLinkSheetProps {
  title: string;
  session: string;
  /** Starts with inserting. */
  insert?: boolean;
  /** Lets the user switch between inserting and sending. */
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
  const { title, session, insert, both, send, onPick, onPickTodo, onNewTodo, onClose } = props;
  const t = useTranslate();
  const [mode, setMode] = useState<Mode>(insert ? 'insert' : 'send');
  const [query, setQuery] = useState('');
  const [view, setView] = useState(readPickView);
  const known = useLoad([session], pickableConversations).data ?? [];

  const inserting = mode === 'insert';
  const others = known.filter((entry) => entry.session !== session);
  const shown = pickConversations(others, view, query, maxThreads);
  const label = t(both ? 'thread.linkThread' : inserting ? 'thread.insertThread' : 'thread.shareInto');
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
        <ThreadPickBar
          id="share-sheet-find"
          placeholder={t('thread.findThread')}
          view={view}
          setView={setView}
          query={query}
          setQuery={setQuery}
        />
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
            shown.map((entry) => (
              <MenuItem key={entry.session} onClick={() => onPick(entry, inserting)}>
                <span className="choice-text">
                  {entry.title} <span className="hint">{entry.project}</span>
                </span>
              </MenuItem>
            ))
          )}
          {mode !== 'todo' && <LoadState empty={others.length > 0 && shown.length === 0} typed={query} filtered />}
        </ChoiceMenu>
      </div>
    </ChoiceSheet>
  );
}
