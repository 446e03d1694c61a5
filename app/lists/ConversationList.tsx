/*
 * Shows the conversations that aren't archived as a page with a bar, a refresh button and one row
 * each. `useSessions` gives the list and its loading state, `useSessionStates` the state of each
 * session, and the two meet in the rows by session id. Rows keep the order in which `sessions` has
 * them. An error stands above the rows and doesn't replace them.
 */
import { RefreshCw } from 'lucide-react';
import { useDemoMode } from '~/core/pairing/pairingHooks';
import { useSessions } from '~/core/sessions/sessions';
import { useUnheardStream } from '~/core/sessions/states/unheard';
import { useSessionStates } from '~/core/sessions/states/useSessionStates';
import { useTranslate } from '~/i18n/runtime';
import { Nav } from '~/shell/nav/Nav';
import type { Section } from '~/shell/nav/sections';
import { SpeechDefaultChip } from '~/shell/profile/SpeechDefaultChip';
import { UserChip } from '~/shell/profile/UserChip';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { ConversationRow } from './ConversationRow';
import './ConversationList.css';
import { useUnlistedSessions } from './useUnlistedSessions';

/** All conversations, the live ones first. */
export function ConversationList({ section }: { section: Section }) {
  const t = useTranslate();
  const list = useSessions();
  const { sessions, error, loading, stale, reload } = list;
  const states = useSessionStates();
  useUnlistedSessions(states, list);
  // The hook is called in demo mode too, with false, since React needs the same hooks on each
  // render.
  useUnheardStream(!useDemoMode());
  // The note for an empty list counts these rows, so it also appears when every session is
  // archived.
  const rows = sessions.filter(({ archived }) => !archived);
  // Only a reload over a stale list is called an update. While a first list loads, the button is
  // busy but keeps its usual name.
  const refresh = loading && stale ? t('home.updating') : t('home.refresh');

  return (
    <div className="page">
      <header className="bar">
        <Nav current={section} />
        <Key look="icon" busy={loading} title={refresh} aria-label={refresh} onClick={reload}>
          <RefreshCw size="1em" aria-hidden />
        </Key>
        {section === 'home' && <SpeechDefaultChip />}
        <UserChip compact={section !== 'home'} />
      </header>
      <main className="conversations">
        {error && (
          <div className="list-error">
            <Note failed>{error}</Note>
            <Key busy={loading} onClick={reload}>
              {t('common.retry')}
            </Key>
          </div>
        )}
        {rows.length === 0 && !error && (
          <p className="page-note" role="status">
            {loading ? t('common.loading') : t('threads.emptyNone')}
          </p>
        )}
        <ul className={stale ? 'stale' : undefined} aria-busy={loading}>
          {rows.map((row) => (
            <ConversationRow key={row.session} row={row} state={states[row.session]} />
          ))}
        </ul>
      </main>
    </div>
  );
}
