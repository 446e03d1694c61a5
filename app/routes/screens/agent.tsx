import { useParams } from 'react-router';
import { AgentPage } from '~/conversation/agents/AgentPage';

export default function Agent() {
  const { session = '', id = '' } = useParams();
  return <AgentPage key={`${session}/${id}`} session={session} id={id} />;
}
