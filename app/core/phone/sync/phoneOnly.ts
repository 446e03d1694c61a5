import { isPhoneSession } from '~/core/model/ids';
import { localChatIdOf, noLocalChats } from '~/core/phone/rooms/localChats';
import { supportNow } from './localServer';

/** Whether no server keeps the settings of a chat, so that it can't be pinned, archived and so on. */
export const isOnPhoneOnly = (session: string) =>
  isPhoneSession(session) && (supportNow()?.keeps === false || !(noLocalChats() || localChatIdOf(session)));
