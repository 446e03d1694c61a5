import { useParams } from 'react-router';
import { PersonScreen } from '~/people/PersonScreen';

export default function Person() {
  const { id = '' } = useParams();
  return <PersonScreen key={id} id={id} />;
}
