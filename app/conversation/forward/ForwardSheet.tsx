/*
 * Both sheets here share one searchable list of conversations and differ in what a row does:
 * ticking several targets and sending once, or acting on the tapped row at once. The shared part
 * owns the search text and the candidate list, while each outer sheet owns its choice, its busy
 * state and its error text. Control runs from a row or key to the caller's async handler, whose
 * answer decides the end. An empty answer closes the sheet, and any other text returns as the
 * error shown under the list.
 */
import { type ReactNode, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { clip } from '~/lib/text';
import { DictateButton } from '~/shell/controls/DictateButton';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { type Candidate, findCandidates, matchCandidates } from './candidates';
import './forward.css';

/**
 * Limit passed to `clip` for the quoted message. It shapes the display alone, since neither
 * handler is given the words.
 */
const mostWords = 140;

interface FindSheetProps {
  title: string;
  /** The conversation that the message is in. */
  from: string;
  /**
   * The message's text, shown as a quote; when empty, the quote is left out.
   */
  words: string;
  error: string;
  onClose: () => void;
  /** Draws one line of the list. */
  row: (candidate: Candidate) => ReactNode;
  /** Stands before the list as long as nothing is searched for. */
  first?: ReactNode;
  /**
   * Placed after the cancel key. The move sheet passes none, because a tap on a row already acts.
   */
  keys?: ReactNode;
}

/** Finds the conversation that a message is to go to. */
function FindSheet({ title, from, words, error, onClose, row, first, keys }: FindSheetProps) {
  const t = useTranslate();
  // The initializer form takes the list once, when the sheet mounts, so rows don't jump while
  // someone is choosing. A later change of `from` in a mounted sheet would not rebuild it.
  const [candidates] = useState(() => findCandidates(from));
  // Kept exactly as typed or dictated. Trimming happens where it is read, so a query of spaces
  // alone still leaves `first` in place.
  const [query, setQuery] = useState('');
  const find = t('thread.forward.find');
  return (
    <Sheet label={title} className="action-sheet forward-sheet" onClose={onClose}>
      <h2>{title}</h2>
      {words && <p className="take-back-words">{clip(words, mostWords)}</p>}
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
        {!query.trim() && first && <li>{first}</li>}
        {matchCandidates(candidates, query).map((candidate) => (
          <li key={candidate.session}>{row(candidate)}</li>
        ))}
      </ul>
      {error && <Note failed>{error}</Note>}
      <div className="forward-keys">
        <Key look="quiet" onClick={onClose}>
          {t('common.cancel')}
        </Key>
        {keys}
      </div>
    </Sheet>
  );
}

/**
 * Takes a whole candidate as props, so rows can spread one into it. Without a network, just the
 * name is drawn.
 */
const Name = ({ name, network }: Candidate) => (
  <span>
    {name}
    {network && <small>{network}</small>}
  </span>
);

interface ForwardSheetProps {
  from: string;
  words: string;
  /** Answers an empty text, or what went wrong. */
  onSend: (sessions: string[]) => Promise<string>;
  onClose: () => void;
}

/** Sends a message on into other conversations. */
export function ForwardSheet({ from, words, onSend, onClose }: ForwardSheetProps) {
  const t = useTranslate();
  // Session ids in the order of ticking. The choice lives outside the search list, so a ticked
  // conversation that a new query filters out stays chosen and is sent to as well.
  const [chosen, setChosen] = useState<string[]>([]);
  const [sending, setSending] = useState(false);
  const [error, setError] = useState('');

  // Builds on the latest state instead of the rendered one. Ticking a, then b, then a again gives
  // [a], [a, b], [b].
  const toggle = (session: string) =>
    setChosen((now) => (now.includes(session) ? now.filter((one) => one !== session) : [...now, session]));
  // Clears the old error before the wait, so a retry doesn't run under the previous failure. After
  // a failure the sheet stays open with its ticks intact, ready for another try.
  const send = async () => {
    setSending(true);
    setError('');
    const failure = await onSend(chosen);
    setSending(false);
    if (failure) setError(failure);
    else onClose();
  };
  return (
    <FindSheet
      title={t('thread.forward.title')}
      from={from}
      words={words}
      error={error}
      onClose={onClose}
      row={(candidate) => (
        <label className="menu-item" data-testid="forward-pick">
          <input
            type="checkbox"
            checked={chosen.includes(candidate.session)}
            onChange={() => toggle(candidate.session)}
          />
          <Name {...candidate} />
        </label>
      )}
      keys={
        <Key
          look="primary"
          data-testid="forward-send"
          busy={sending}
          disabled={sending || !chosen.length}
          onClick={send}
        >
          {chosen.length > 1 ? t('thread.forward.sendMany', { n: String(chosen.length) }) : t('thread.forward.send')}
        </Key>
      }
    />
  );
}

interface MoveSheetProps {
  from: string;
  words: string;
  /** Moves the message to a conversation, or to a "new" one. Answers an empty text, or what went wrong. */
  onPick: (to: string) => Promise<string>;
  onClose: () => void;
}

/** Moves a message to where it should have been sent. */
export function MoveMessageSheet({ from, words, onPick, onClose }: MoveSheetProps) {
  const t = useTranslate();
  // The target being moved to, either a session id or "new"; empty while idle. One string thus
  // tells both that a move runs and which row it belongs to.
  const [running, setRunning] = useState('');
  const [error, setError] = useState('');

  // Marks the row first, since that disables the whole list until the answer is in and keeps a
  // second target from being picked meanwhile.
  const pick = async (to: string) => {
    setRunning(to);
    setError('');
    const failure = await onPick(to);
    setRunning('');
    if (failure) setError(failure);
    else onClose();
  };
  // Draws the "new" row and the candidates alike. While a move runs, all rows are disabled but
  // just the tapped one changes its text. The `|| undefined` drops `aria-busy` from the others
  // instead of writing "false".
  const row = (to: string, testId: string, name: ReactNode) => (
    <button
      type="button"
      className="menu-item"
      data-testid={testId}
      disabled={running !== ''}
      aria-busy={running === to || undefined}
      onClick={() => pick(to)}
    >
      {running === to ? t('composer.moving') : name}
    </button>
  );
  return (
    <FindSheet
      title={t('composer.moveTo')}
      from={from}
      words={words}
      error={error}
      onClose={onClose}
      first={row('new', 'move-new', t('composer.moveNew'))}
      row={(candidate) => row(candidate.session, 'move-pick', <Name {...candidate} />)}
    />
  );
}
