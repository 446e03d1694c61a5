import { ConversationList } from '~/lists/ConversationList';

export default function Threads() {
  return <ConversationList title="nav.threads" />;
}
