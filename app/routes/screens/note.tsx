import { useSearchParams } from 'react-router';
import { NotePage } from '~/organiser/note/NotePage';

export default function Note() {
  const [query] = useSearchParams();
  const path = query.get('path') ?? '';
  const at = Number(query.get('at')) || 0;
  const server = query.get('server') ?? '';
  return <NotePage key={`${server} ${path}#${at}`} path={path} at={at} server={server} />;
}
