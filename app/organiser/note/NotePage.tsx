import { useState } from 'react';
import { NoteAskBar } from '~/composer/ask/AskAboutBar';
import { DocServerContext } from '~/conversation/text/contexts';
import { fetchOrgFile } from '~/core/api/organiser/org';
import { requestServer } from '~/core/net/routing/route';
import { currentServerBase } from '~/core/pairing/serverBase';
import { baseName } from '~/core/thread/sharedFiles';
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
  /** The server that has the note; empty for the one that provides the notes. */
  server: string;
}

/** Shows an Org file, or a heading of it. Key the page by all of its props. */
export function NotePage({ path, at, server: named }: NotePageProps) {
  const [server] = useState(() => named || (requestServer('/org/read') ?? currentServerBase()));
  const note = useLoad([path, at, server], (signal) => fetchOrgFile(path, at, { signal, at: server }));
  const reader = useReader({ path, at }, notePlaceKey(path, at), note.data);
  const { text = '', chats = [] } = note.data ?? {};
  const title = showDirectionMarks(note.data?.title || baseName(path));
  usePageContext({ label: title, summary: path });
  return (
    <ReaderPage
      section="organiser"
      title={title}
      load={note}
      reader={reader}
      listenKey={<ListenKey reader={reader} />}
      askBar={<NoteAskBar path={path} at={at} server={server} title={title} chats={chats} />}
    >
      <DocServerContext value={server}>
        <OrgText text={text} mark={reader.follow.mark} />
      </DocServerContext>
    </ReaderPage>
  );
}
