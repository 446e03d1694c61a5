/*
 * Renders the shared thread list in its threads mode.
 */
import { ThreadList } from '~/lists/list/ThreadList';

export default function Threads() {
  return <ThreadList mode="threads" />;
}
