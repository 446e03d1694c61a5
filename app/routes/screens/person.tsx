import { useParams, useSearchParams } from 'react-router';
import { PersonScreen } from '~/people/PersonScreen';

export default function Person() {
  const { id = '' } = useParams();
  const server = useSearchParams()[0].get('server') ?? '';
  return <PersonScreen key={`${server} ${id}`} id={id} server={server} />;
}
