import { ConversationList } from '~/lists/ConversationList';

export default function Chats() {
  return <ConversationList section="chats" />;
}
