/*
 * Shows the person whose id is in the path, on the server named in the query, and hands the screen
 * its picture viewer and speech row as components. The key joins server and id, so the same id on
 * another server starts afresh.
 */
import { useParams, useSearchParams } from 'react-router';
import { ContactPictureViewer } from '~/files/viewer/ContactPictureViewer';
import { PersonScreen } from '~/people/PersonScreen';
import { PersonSpeechRow } from '~/sessions/sheets/PersonSpeechRow';

export default function Person() {
  const { id = '' } = useParams();
  const server = useSearchParams()[0].get('server') ?? '';
  return (
    <PersonScreen
      key={`${server} ${id}`}
      id={id}
      server={server}
      Picture={ContactPictureViewer}
      SpeechRow={PersonSpeechRow}
    />
  );
}
