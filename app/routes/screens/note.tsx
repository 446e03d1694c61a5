import { useSearchParams } from 'react-router';
import { NotePage } from '~/organiser/note/NotePage';

export default function Note() {
  const [query] = useSearchParams();
  const path = query.get('path') ?? '';
  const at = Number(query.get('at')) || 0;
  const server = query.get('server') ?? '';
  // Another heading may stand on the same line by now.
  return <NotePage key={`${server} ${path}#${at} ${query.get('title')}`} path={path} at={at} server={server} />;
}
