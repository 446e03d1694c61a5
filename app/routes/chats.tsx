import { useEffect } from 'react';
import { askPhoneBridgesAccess } from '~/core/phone/companion/state';
import { ConversationList } from '~/lists/ConversationList';

export default function Chats() {
  // This list can also include chats from the phone's own apps.
  useEffect(() => void askPhoneBridgesAccess(), []);
  return <ConversationList section="chats" />;
}
