/*
 * Shows the thread list, fixed to its `chats` mode.
 */
import { ThreadList } from '~/lists/list/ThreadList';

export default function Chats() {
  return <ThreadList mode="chats" />;
}
