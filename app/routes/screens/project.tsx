/*
 * Turns a project's address into a redirect to the chats, handing them the project's space;
 * without a name it shows a placeholder page instead.
 */
import { useEffect } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { NoScreenPage } from '~/routes/NoScreenPage';
import { showSpaceInChats } from '~/sessions/chats/chatsView';

/** A project's address leads to its chats. */
export default function Project() {
  const navigate = useNavigate();
  const name = useSearchParams()[0].get('name');
  useEffect(() => {
    if (!name) return;
    const space = `project:${name}`;
    showSpaceInChats(space);
    // Replaces the history entry, because going back to this address would only redirect again.
    void navigate('/chats', { replace: true, state: { space } });
  }, [name, navigate]);
  return name ? null : <NoScreenPage title="nav.projects" />;
}
