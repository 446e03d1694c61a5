/*
 * Renders the conversation list for its threads section.
 */
import { ConversationList } from '~/lists/ConversationList';

export default function Threads() {
  return <ConversationList section="threads" />;
}
