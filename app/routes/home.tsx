import { ConversationList } from '~/lists/ConversationList';

export default function Home() {
  return <ConversationList title="nav.home" />;
}
