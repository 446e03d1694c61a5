/*
 * Renders the shared thread list in its messages mode.
 */
import { ThreadList } from '~/lists/list/ThreadList';

export default function Messages() {
  return <ThreadList mode="messages" />;
}
