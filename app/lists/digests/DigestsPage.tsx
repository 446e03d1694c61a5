/*
 * Shows the digests of one server at a time and lets the user go back to earlier ones.
 * `DigestsPage` settles which server counts and keeps a choice made here in the address, and
 * `Digests` loads the list of that server. The first load fills `load.data`; a return to the page
 * and the button for earlier ones merge their answers into it, so that neither drops what is
 * listed already.
 */
import { useNavigate, useSearchParams } from 'react-router';
import { fetchDigests } from '~/core/api/server/alerts';
import { withQuery } from '~/core/net/call';
import { usePageServer } from '~/core/net/pageServer';
import { isSameServer, linkedServer, serverKeyAt } from '~/core/net/routing/byServer';
import { useServerNowAt } from '~/core/net/routing/serverClock';
import type { ServerInUse } from '~/core/servers/pairings';
import { markRows } from '~/core/sessions/reads/mergeRows';
import { formatAgo } from '~/i18n/formatAgo';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { useReadOnReturn } from '~/lib/async/useReadOnReturn';
import { DigestRow } from '~/lists/home/rows/DigestRow';
import { useServerChoice } from '~/lists/model/threadFilter';
import { chosenServer } from '~/sessions/chats/chosenServer';
import { listSummary, usePageContext } from '~/shell/ask/pageInView';
import { ServerStrip } from '~/shell/controls/servers/ServerStrip';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { BackButton } from '~/shell/nav/back/BackButton';
import { useContentLoading } from '~/shell/start/firstContent';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { PageDock } from '~/shell/ui/page/PageDock';
import { LazySpeechControls } from '~/speech/player/LazySpeechControls';
import { digestKey, withEarlier, withNewest } from './digestList';

const summarised = 5;

interface DigestsProps {
  server: string;
  /** Marks the rows, where several servers are in use. */
  mark?: ServerInUse;
}

/** The digests of one server, newest first. */
function Digests({ server, mark }: DigestsProps) {
  // The page gives this component a key for each server, so another choice mounts it anew.
  // Otherwise the rows, `before` and a failed request of one server could show under another.
  const t = useTranslate();
  const now = useServerNowAt(60, server);
  const load = useLoad('digests', async (signal) => {
    const { digests } = await fetchDigests({}, { server, signal });
    // Merging into an empty list also sets `before`: 60 digests bring the button for earlier ones,
    // 59 don't.
    return withEarlier({ digests: [] }, digests);
  });
  useReadOnReturn(async (signal) => {
    const answer = await fetchDigests({}, { server, signal });
    // The list is taken when the answer is there, not when the request starts, so earlier digests
    // that arrived meanwhile stay. `before` stays too, as it belongs to the end of the list.
    load.setData((list) => withNewest(list, answer.digests));
  });
  const earlier = useAction({ quiet: true });
  useContentLoading(load.loading);

  // Until the first answer there are no digests and no `before`, so the button for earlier ones
  // isn't shown.
  const { digests = [], before } = load.data ?? {};
  const rows = mark ? markRows({ server: mark, rows: digests }) : digests;
  const lines = digests.map(({ title, changed_at }) => `${title} (${formatAgo(t, now - changed_at)})`);
  usePageContext({ label: t('digest.digests'), summary: listSummary(lines, summarised), server });

  const loadEarlier = () =>
    earlier.run('earlier', async () => {
      // `before` is the number of the last listed digest. An answer that adds nothing new makes it
      // undefined, and the button goes away.
      const answer = await fetchDigests({ before }, { server });
      load.setData((list) => withEarlier(list, answer.digests));
    });
  // An empty message counts as none here, which `??` would let through.
  const errorText = (message: string) => message || t('digest.couldNotLoadList');
  return (
    <>
      <LoadState of={load} errorText={errorText} empty={digests.length === 0 && t('digest.none')} />
      {rows.length > 0 && (
        <ul className="dash-list">
          <SortedKeys>
            {rows.map((digest) => (
              <DigestRow key={digestKey(digest)} digest={digest} now={now} />
            ))}
          </SortedKeys>
        </ul>
      )}
      {earlier.error && <Note failed>{errorText(earlier.error.message)}</Note>}
      {before !== undefined && (
        <Key busy={earlier.busy} onClick={loadEarlier}>
          {t('digest.loadEarlier')}
        </Key>
      )}
    </>
  );
}

/** All digests of a server, to find and play one that was missed. */
export function DigestsPage() {
  const t = useTranslate();
  const navigate = useNavigate();
  const [query] = useSearchParams();
  const page = usePageServer();
  // Until another one is chosen here, home's choice counts.
  const { servers, on } = useServerChoice();
  // A server named in the address wins, then home's choice, then the page's own server.
  const server = chosenServer(servers, linkedServer(query.get('server'))) ?? on ?? page;
  // The choice replaces the history entry, so going back leaves the page and doesn't step through
  // the servers that were tried.
  const choose = (base: string | null) =>
    navigate({ search: withQuery('', { server: base && serverKeyAt(base) }) }, { replace: true });
  return (
    <div className="page digests-page">
      <header className="bar">
        <BackButton />
        <h1>{t('digest.digests')}</h1>
      </header>
      <main className="settings">
        <ServerStrip servers={servers} on={server} all={false} onChoose={choose} />
        <Digests
          key={serverKeyAt(server)}
          server={server}
          mark={servers.length > 1 ? servers.find(({ base }) => isSameServer(base, server)) : undefined}
        />
      </main>
      <PageDock>
        <LazySpeechControls />
      </PageDock>
    </div>
  );
}
