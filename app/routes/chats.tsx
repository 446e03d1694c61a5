import { ConversationList } from '~/lists/ConversationList';

export default function Chats() {
  return <ConversationList title="nav.chats" />;
}
