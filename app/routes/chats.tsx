import { useEffect } from 'react';
import { askPhoneBridgesAccess } from '~/core/phone/companion/state';
import { ConversationList } from '~/lists/ConversationList';

export default function Chats() {
  // The chats of the phone's own apps can stand in this list too.
  useEffect(() => void askPhoneBridgesAccess(), []);
  return <ConversationList section="chats" />;
}
