import { useSearchParams } from 'react-router';
import { DocPage } from '~/organiser/DocPage';

export default function Doc() {
  const [query] = useSearchParams();
  const path = query.get('path') ?? '';
  const server = query.get('server') ?? '';
  return <DocPage key={`${server} ${path}`} path={path} server={server} />;
}
