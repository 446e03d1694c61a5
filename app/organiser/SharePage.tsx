import { FileIcon, MessagesSquare, Plus } from 'lucide-react';
import { useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { shareQueue } from '~/core/files/ShareQueue';
import { mergeShares } from '~/core/files/sharedWords';
import { threadPath } from '~/core/links/threadLinks';
import { waitingShares } from '~/core/native/files/shareIn';
import { boxOf } from '~/core/sessions/drafts/box';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import { type PickEntry, pickConversations, pickEntryOf, readPickView } from '~/core/sessions/drafts/picker';
import { isLocalChat } from '~/core/sessions/ids';
import { useSessions } from '~/core/sessions/sessions';
import { baseName } from '~/core/thread/sharedFiles';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { ThreadPickBar } from '~/sessions/sheets/ThreadPickBar';
import { SubPage } from '~/shell/nav/SubPage';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import './share.css';

/** The threads that something can be shared into: all that have a composer. */
function ShareThreadList({ onPick }: { onPick: (thread: PickEntry) => void }) {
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

function SharedContent() {
  const t = useTranslate();
  const navigate = useNavigate();
  const { state } = useLocation();
  const [picking, setPicking] = useState(false);
  const waiting = useStore(waitingShares);
  /** What was put somewhere stays on screen until the next page has loaded. */
  const [taken, setTaken] = useState<typeof waiting>([]);
  const share = mergeShares(waiting.length ? waiting : taken);
  const words = share.text;
  const files = share.files.map(({ path, name, mime }) => ({ path, name: name || baseName(path), mime }));
  const unreadable = share.failed > 0 && <Note failed>{t('share.unreadable', { count: share.failed })}</Note>;
  if (!words && !files.length) return unreadable || <p className="page-note">{t('share.nothingShared')}</p>;

  const shareInto = (draftKey: string, title: string, address: string) => {
    // The next screen may take a moment to load; a second tap must not add it all again, or what came since.
    if (!waiting.length || waitingShares.get() !== waiting) return;
    setTaken(waiting);
    boxOf(draftKey).add(words);
    void shareQueue.add(draftKey, title, files);
    waitingShares.set([]);
    // Back would otherwise lead from the page to itself.
    if (state?.from === address) void navigate(-1);
    else void navigate(address, { replace: true, state: { title } });
  };
  return (
    <>
      <section className="shared-content" aria-label={t('share.whatShared')}>
        {words && <p>{words}</p>}
        {files.length > 0 && (
          <ul>
            {files.map(({ path, name }) => (
              <li key={path}>
                <FileIcon size="1.1em" aria-hidden /> {name}
              </li>
            ))}
          </ul>
        )}
      </section>
      {unreadable}
      <KeyRow>
        <Key on={picking} aria-expanded={picking} onClick={() => setPicking(!picking)}>
          <MessagesSquare size="1.1em" aria-hidden /> {t('share.intoThread')}
        </Key>
        <Key look="primary" onClick={() => shareInto(newChatDraftKey, t('share.newChat'), '/new')}>
          <Plus size="1.1em" aria-hidden /> {t('share.newChat')}
        </Key>
      </KeyRow>
      {picking && <ShareThreadList onPick={({ session, title }) => shareInto(session, title, threadPath(session))} />}
    </>
  );
}

/** Shows what was shared with the app, and adds it to the draft of a new chat or of a thread. Nothing is sent. */
export function SharePage() {
  const t = useTranslate();
  return (
    <SubPage title={t('share.title')} className="share-page">
      <SharedContent />
    </SubPage>
  );
}
