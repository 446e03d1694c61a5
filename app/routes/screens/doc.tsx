import { useSearchParams } from 'react-router';
import { isOtherServerInUse } from '~/core/pairing/pairings';
import { DocPage } from '~/organiser/doc/DocPage';

export default function Doc() {
  const [query] = useSearchParams();
  const path = query.get('path') ?? '';
  const named = query.get('server');
  const server = named && isOtherServerInUse(named) ? named : null;
  return <DocPage key={`${server} ${path}`} path={path} server={server} />;
}
