/*
 * Shows an agent of a thread, inside that thread's server. The key remounts the page when either
 * parameter changes.
 */
import { useParams } from 'react-router';
import { AgentPage } from '~/conversation/agents/AgentPage';
import { ThreadServer } from '~/conversation/page/ThreadServer';

export default function Agent() {
  const { session = '', id = '' } = useParams();
  return (
    <ThreadServer session={session}>
      <AgentPage key={`${session}/${id}`} session={session} id={id} />
    </ThreadServer>
  );
}
