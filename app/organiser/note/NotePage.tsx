import { NoteAskBar } from '~/composer/ask/AskAboutBar';
import { fetchOrgFile } from '~/core/api/organiser/org';
import { baseName } from '~/core/model/sharedFiles';
import { ServerContext, usePageServer } from '~/core/net/pageServer';
import { linkedServer, serverKeyAt, useHeldServer } from '~/core/net/routing/byServer';
import { serviceServer } from '~/core/net/routing/serviceServers';
import { useLoad } from '~/lib/async/useLoad';
import { showDirectionMarks } from '~/lib/text';
import { ListenKey, ReaderPage, useReader } from '~/organiser/reader/ReaderPage';
import { notePlaceKey } from '~/organiser/reader/useReadingPlace';
import { usePageContext } from '~/shell/ask/pageInView';
import { OrgText } from './OrgText';

interface NotePageProps {
  path: string;
  /** The heading's line; 0 for the whole file. */
  at: number;
  /** The server that has the note, as the link names it; empty for the one that provides the notes. */
  server: string;
}

function Note({ path, at }: Omit<NotePageProps, 'server'>) {
  const server = usePageServer();
  const note = useLoad([path, at, serverKeyAt(server)], (signal) => fetchOrgFile(path, at, { signal, server }));
  const reader = useReader({ path, at }, notePlaceKey(path, at), note.data);
  const { text = '', chats = [] } = note.data ?? {};
  const title = showDirectionMarks(note.data?.title || baseName(path));
  usePageContext({ label: title, summary: path, server });
  return (
    <ReaderPage
      section="organiser"
      title={title}
      load={note}
      reader={reader}
      listenKey={<ListenKey reader={reader} />}
      askBar={<NoteAskBar path={path} at={at} server={server} title={title} chats={chats} />}
    >
      <OrgText text={text} mark={reader.follow.mark} />
    </ReaderPage>
  );
}

/** Shows an Org file, or a heading of it. Key the page by all of its props. */
export function NotePage({ server, ...note }: NotePageProps) {
  const from = useHeldServer(linkedServer(server) || serviceServer('/org'));
  return (
    <ServerContext value={from}>
      <Note {...note} />
    </ServerContext>
  );
}
