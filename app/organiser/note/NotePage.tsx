import { NoteAskBar } from '~/composer/ask/NoteAskBar';
import { fetchOrgFile } from '~/core/api/organiser/org';
import { baseName } from '~/core/thread/sharedFiles';
import { useLoad } from '~/lib/async/useLoad';
import { ListenKey } from '~/organiser/reading/ListenKey';
import { ReaderPage } from '~/organiser/reading/ReaderPage';
import { useReader } from '~/organiser/reading/useReader';
import { usePageContext } from '~/shell/ask/pageContext';
import { notePlaceKey } from '~/speech/follow/reading/readingPlaces';
import { OrgText } from './OrgText';

/** Shows an Org file, or the heading on line `at` of it. Key the page by both. */
export function NotePage({ path, at }: { path: string; at: number }) {
  const note = useLoad([path, at], (signal) => fetchOrgFile(path, at, signal));
  const reader = useReader({ path, at }, notePlaceKey(path, at), note.data);
  const { text = '', chats = [] } = note.data ?? {};
  const title = note.data?.title || baseName(path);
  usePageContext({ label: title, summary: path });
  return (
    <ReaderPage
      section="organiser"
      title={title}
      load={note}
      reader={reader}
      listenKey={<ListenKey reader={reader} />}
      askBar={<NoteAskBar path={path} at={at} title={title} chats={chats} />}
    >
      <OrgText text={text} mark={reader.follow.mark} />
    </ReaderPage>
  );
}
