/*
 * Opens the document named in the query; the key starts the page anew for another path or server.
 */
import { useSearchParams } from 'react-router';
import { DocPage } from '~/organiser/document/DocPage';

export default function Doc() {
  const [query] = useSearchParams();
  const path = query.get('path') ?? '';
  const server = query.get('server') ?? '';
  return <DocPage key={`${server} ${path}`} path={path} server={server} />;
}
