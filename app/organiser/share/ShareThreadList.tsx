import { useState } from 'react';
import { type PickEntry, pickConversations, pickEntryOf, readPickView } from '~/core/sessions/drafts/picker';
import { isLocalChat } from '~/core/sessions/ids';
import { useSessions } from '~/core/sessions/sessions';
import { useTranslate } from '~/i18n/runtime';
import { ThreadPickBar } from '~/sessions/sheets/ThreadPickBar';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { List, ListRow } from '~/shell/ui/rows/ListRow';

/** The threads that something can be shared into: all that have a composer. */
export function ShareThreadList({ onPick }: { onPick: (thread: PickEntry) => void }) {
  const t = useTranslate();
  const { sessions, loading, error, reload } = useSessions();
  const [view, setView] = useState(readPickView);
  const [query, setQuery] = useState('');
  const threads = sessions.filter(({ session, sealed }) => !sealed && !isLocalChat(session)).map(pickEntryOf);
  const shown = pickConversations(threads, view, query);
  const load = {
    data: loading && !threads.length ? undefined : shown,
    error: error ? new Error(error) : undefined,
    loading,
    reload,
  };
  return (
    <>
      <ThreadPickBar
        placeholder={t('share.findThread')}
        view={view}
        setView={setView}
        query={query}
        setQuery={setQuery}
      />
      <LoadState
        of={load}
        empty={shown.length === 0 && t('threads.emptyNone')}
        typed={query}
        filtered={threads.length > 0}
      />
      <List testId="share-threads">
        {shown.map((thread) => (
          <ListRow key={thread.session} label={thread.title} hint={thread.project} onClick={() => onPick(thread)} />
        ))}
      </List>
    </>
  );
}
