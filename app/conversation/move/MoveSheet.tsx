/*
 * Lets the user choose where a message goes, and stays open until the move has succeeded or the
 * user closes it. The candidates are gathered once and narrowed by the typed or dictated query,
 * while a new conversation is offered only as long as the query is blank. A pick passes the
 * destination to `onPick` and waits for its answer: an empty text closes the sheet, any other text
 * is shown as the error.
 */
import { useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { clip } from '~/lib/text';
import { DictateButton } from '~/shell/controls/DictateButton';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { findCandidates, matchCandidates } from './candidates';
import './move.css';

/**
 * Limits only the preview; the sheet passes `onPick` a destination and no text.
 */
const mostLetters = 140;

interface MoveSheetProps {
  /** The conversation that the message is in. */
  from: string;
  /**
   * The preview is left out when this is empty.
   */
  words: string;
  /** Moves the message to a conversation, or to a "new" one. Answers an empty text, or what went wrong. */
  onPick: (to: string) => Promise<string>;
  onClose: () => void;
}

/** Moves a message to the conversation that it was meant for. */
export function MoveSheet({ from, words, onPick, onClose }: MoveSheetProps) {
  const t = useTranslate();
  // The initializer runs on the first render only, so the list keeps its order while the sheet is
  // open. A later change of `from` would not rebuild it.
  const [candidates] = useState(() => findCandidates(from));
  const [query, setQuery] = useState('');
  // Holds the destination of the move under way, or an empty text. One value thus disables all
  // rows and marks the one that is busy.
  const [running, setRunning] = useState('');
  const [error, setError] = useState('');

  // The old error is cleared before a new try. Failure has to come back as text, since only the
  // resolved value is examined.
  const pick = async (to: string) => {
    setRunning(to);
    setError('');
    const failure = await onPick(to);
    setRunning('');
    if (failure) setError(failure);
    else onClose();
  };
  // `to` is a session or the word `new`, and serves as React key, busy marker and argument of
  // `onPick` alike.
  const row = (to: string, name: string, network = '') => (
    <li key={to}>
      <button
        type="button"
        className="menu-item"
        data-testid={to === 'new' ? 'move-new' : 'move-pick'}
        disabled={running !== ''}
        aria-busy={running === to || undefined}
        onClick={() => pick(to)}
      >
        {running === to ? t('composer.moving') : name} {network && <small>{network}</small>}
      </button>
    </li>
  );
  const title = t('composer.moveTo');
  const find = t('thread.forward.find');
  return (
    <Sheet label={title} className="action-sheet forward-sheet" onClose={onClose}>
      <h2>{title}</h2>
      {words && <p className="take-back-words">{clip(words, mostLetters)}</p>}
      <div className="forward-search">
        <input
          className="input"
          type="search"
          data-testid="forward-find"
          placeholder={find}
          aria-label={find}
          autoComplete="off"
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
        <DictateButton prompt={find} onHeard={setQuery} />
      </div>
      <ul className="forward-list" aria-label={title}>
        {!query.trim() && row('new', t('composer.moveNew'))}
        {matchCandidates(candidates, query).map(({ session, name, network }) => row(session, name, network))}
      </ul>
      {error && <Note failed>{error}</Note>}
      <Key look="quiet" onClick={onClose}>
        {t('common.cancel')}
      </Key>
    </Sheet>
  );
}
