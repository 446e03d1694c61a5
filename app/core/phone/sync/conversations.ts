import { fetchReadReceiptSettings } from '~/core/api/settings/settings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { loadPhoneChats } from '~/core/phone/rooms/chatList';
import { rememberPhoneRooms } from '~/core/phone/rooms/roomLog';
import type { TargetsList } from '~/core/sessions/reads/listAnswers';
import { oncePerMinute } from '~/lib/async/oncePerMinute';
import { mergeLocalChats } from './mergeChats';
import { learnLocalNames } from './names';
import { mirrorNetworkChanges } from './networkChanges';
import { postLocalChats } from './postChats';

/** Fetching the setting also stores it as this device's default. */
const refreshReadMode = oncePerMinute(async () => {
  await fetchReadReceiptSettings().catch(() => {});
});

/** Adds the chats that the phone bridges to the servers' conversations, and keeps both sides in step. */
export async function joinPhoneChats(asked: Promise<TargetsList>): Promise<TargetsList> {
  const loading = loadPhoneChats();
  const list = await asked;
  const phone = await loading;
  const sessions = mergeLocalChats(list.sessions, phone);
  if (sessions === list.sessions) return list;
  void learnLocalNames();
  if (phone.length) {
    rememberPhoneRooms(phone);
    void refreshReadMode(currentServerBase());
    void mirrorNetworkChanges();
    void postLocalChats();
  }
  return { ...list, sessions };
}
