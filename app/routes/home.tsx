/*
 * Shows the conversation list, fixed to its `home` section.
 */
import { ConversationList } from '~/lists/ConversationList';

export default function Home() {
  return <ConversationList section="home" />;
}
