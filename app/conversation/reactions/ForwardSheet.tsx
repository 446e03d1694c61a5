/*
 * Shows a sheet for sending a message on, in one of two modes. With `onSend`, the user ticks
 * several conversations and sends with the key at the bottom. With `pick`, each row is a button
 * that moves the message there at once. Both go through `submit`, which closes the sheet on
 * success. On failure it shows the error in the sheet, and hands a notice to the follower from
 * useFollow for a user who has closed the sheet meanwhile.
 */
import { MessageSquarePlus } from 'lucide-react';
import { useState } from 'react';
import { isBridgedSession } from '~/core/model/ids';
import type { SessionRow } from '~/core/model/sessionRow';
import { threadPath } from '~/core/net/links/threadLinks';
import { serverOf } from '~/core/net/routing/threadServers';
import { shortQuote } from '~/core/notices/lateNews';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { highestFirst } from '~/lib/data/lists';
import { searchTest } from '~/lib/text';
import { useOffered } from '~/sessions/sheets/useOffered';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { type Followed, useFollow } from '~/shell/notices/useFollow';
import { Sheet } from '~/shell/overlay/Sheet';
import { Button } from '~/shell/ui/Button';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { usePlaces } from '~/shell/ui/usePlaces';
import { QuotedWords } from './QuotedWords';
import './forwardSheet.css';

/**
 * The limit applies after the search, so a conversation further down the list can still be found
 * by its name.
 */
const maxShown = 60;

/** A conversation that a message can go to. */
interface Candidate {
  session: string;
  name: string;
  network?: string;
}

/**
 * The time of the recap counts before the row's own. A row with neither gets 0 and comes last.
 */
const sessionRecency = ({ recap, at }: SessionRow) => recap?.at ?? at ?? 0;

/**
 * Bridged, sealed and archived conversations are never offered as a target.
 */
const takesMessages = ({ session, sealed, archived }: SessionRow) => !isBridgedSession(session) && !sealed && !archived;

/**
 * An empty contact name or title is passed over as well, down to the first 8 characters of the
 * session id, so a row has something to show and to search by.
 */
const candidateOf = ({ session, title, contact, network }: SessionRow): Candidate => ({
  session,
  name: contact?.name || title || session.slice(0, 8),
  network: network?.name ?? undefined,
});

/** The other conversations of the thread's server, which passes the message on, the most recently used first. */
function useCandidates(from: string) {
  const { rows, where, loadOf } = useOffered((row) => row.session !== from && takesMessages(row), serverOf(from));
  const { shown } = usePlaces(highestFirst(rows, sessionRecency), ({ session }) => session);
  return { candidates: shown.map(candidateOf), where, loadOf };
}

const CandidateName = ({ name, network }: Candidate) => (
  <>
    <span className="forward-name">{name}</span> {network && <small>{network}</small>}
  </>
);

/** Give either `onSend` or `pick`. Both resolve to an error text, which is empty on success. */
interface ForwardSheetProps {
  /** The session that the message is in. */
  from: string;
  /**
   * The message's text. It is quoted at the top of the sheet, given to `follow`, and shortened for
   * the notice of a failure.
   */
  words: string;
  /** Forwards the message to the chosen sessions. */
  onSend?: (sessions: string[]) => Promise<string>;
  /** Moves the message to one session, or to a "new" chat. */
  pick?: (to: string, followed: Followed) => Promise<string>;
  /** The message brings photos, recordings or files. A new chat would get its words alone. */
  hasMedia?: boolean;
  /**
   * Called when the user closes the sheet, and by `submit` after a success.
   */
  onClose: () => void;
}

/** Chooses the chats to forward a message to, or the one to move it to. */
export function ForwardSheet({ from, words, onSend, pick, hasMedia, onClose }: ForwardSheetProps) {
  const t = useTranslate();
  const { candidates, where, loadOf } = useCandidates(from);
  const [query, setQuery] = useState('');
  // Only the name is searched, not the network that is shown beside it.
  const isWanted = searchTest(query);
  const shown = candidates.filter(({ name }) => isWanted(name)).slice(0, maxShown);
  // Holds session ids apart from the rows on show. A conversation that was ticked stays chosen
  // when a new query hides it, and is sent to as well.
  const [chosen, setChosen] = useState<string[]>([]);
  // `submit` tells of a failure itself, with the message's words.
  const action = useAction({ quiet: true });
  const follow = useFollow();
  // The follower of the latest submission; undefined until something has been sent.
  const [begun, setBegun] = useState<Followed>();
  // Tells the follower that the user has left before the sheet goes, so that a failure that comes
  // later can still be reported. After a success `submit` calls `onClose` directly, since nothing
  // is left to tell.
  const close = () => {
    begun?.leave();
    onClose();
  };

  // `name` becomes `action.running`. A move passes the session of its row, so that this row can
  // show its progress; forwarding passes "forward".
  const submit = (name: string, send: (followed: Followed) => Promise<string>) =>
    action.run(name, async () => {
      const followed = follow(words);
      // Must be set before the wait, because `close` needs the follower if the user leaves while
      // the message is being sent.
      setBegun(followed);
      const why = await send(followed);
      if (!why) return onClose();
      // The error shows in the sheet if it is still open, while `tellIfLeft` below covers the case
      // that it was closed.
      action.setError(why);
      const about = { words: shortQuote(words), why };
      const text = t(pick ? 'thread.moveFailed' : 'thread.forward.failed', about);
      followed.tellIfLeft({ text, failed: true, path: threadPath(from) });
    });
  // Keeps the order of ticking: with a and b chosen, toggling a leaves b, and toggling c gives a,
  // b, c.
  const toggle = (session: string) =>
    setChosen(chosen.includes(session) ? chosen.filter((other) => other !== session) : [...chosen, session]);

  // Draws a real conversation or the made-up candidate "new", whose id `pick` receives in place of
  // a session.
  const row = (candidate: Candidate) => {
    const { session } = candidate;
    const isMoving = action.running === session;
    return (
      <li key={session}>
        {pick ? (
          <Button
            className="menu-item"
            data-testid={session === 'new' ? 'move-new' : 'move-pick'}
            waits={action.busy}
            aria-busy={isMoving || undefined}
            onClick={() => submit(session, (followed) => pick(session, followed))}
          >
            {session === 'new' && <MessageSquarePlus />}
            {isMoving ? t('composer.moving') : <CandidateName {...candidate} />}
          </Button>
        ) : (
          <label className="menu-item">
            <input
              type="checkbox"
              data-testid="forward-pick"
              checked={chosen.includes(session)}
              onChange={() => toggle(session)}
            />
            <CandidateName {...candidate} />
          </label>
        )}
      </li>
    );
  };
  const title = t(pick ? 'composer.moveTo' : 'thread.forward.title');
  const find = t('thread.forward.find');
  // A new chat is offered only for a move, only for a message without media, and only while
  // nothing is searched for.
  const offersNew = pick !== undefined && !hasMedia && !query.trim();
  // The row for a new chat counts as a choice, so the list isn't called empty while that row
  // shows.
  const isEmpty = !shown.length && !offersNew;
  return (
    <Sheet label={title} className="action-sheet forward-sheet" onClose={close}>
      <QuotedWords text={words} />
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
      <div className="forward-choices">
        <ul aria-label={title}>
          {offersNew && row({ session: 'new', name: t('composer.moveNew') })}
          {shown.map(row)}
        </ul>
        <LoadState of={loadOf(shown)} empty={isEmpty && t('threads.emptyNone')} typed={query} filtered={where} />
        <ActionNote of={action} />
      </div>
      <KeyRow>
        <Key onClick={close}>{t('common.cancel')}</Key>
        {onSend && (
          <Key
            look="primary"
            data-testid="forward-send"
            busy={action.busy}
            disabled={chosen.length === 0}
            onClick={() => submit('forward', () => onSend(chosen))}
          >
            {chosen.length > 1 ? t('thread.forward.sendMany', { n: chosen.length }) : t('thread.forward.send')}
          </Key>
        )}
      </KeyRow>
    </Sheet>
  );
}
