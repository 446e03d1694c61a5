import { deleteSavedLists } from './cache/db';
import { watchAppPause } from './native/notify/appInBackground';
import { syncBackgroundNotify } from './native/notify/backgroundNotify';
import { watchRequest } from './net/log/mediaTrail';
import { recordFailure, recordSuccess, watchPageUnload } from './net/log/requestLog';
import { setRequestHooks } from './net/requestHooks';
import { followOtherTabs, onServerMoved } from './net/routing/moved';
import { movePinnedServers } from './net/routing/pinnedServers';
import { requestServer } from './net/routing/route';
import { moveServerStatus } from './net/routing/serverStatus';
import { markServiceOffline, serviceServerFor } from './net/routing/serviceRoute';
import { moveServiceOverrides } from './net/routing/services';
import { moveThreadServers } from './net/routing/threadServers';
import { stampChangedAt } from './net/stamp';
import { pairingStore } from './pairing/pairings';
import { onServerChange } from './pairing/serverStore';
import { addPhoneChats, answerForPhone } from './phone/lazyPhone';
import { setPhoneChats } from './sessions/reads/phoneChats';

const checkRefusal = async (base: string) => (await import('./pairing/checkRefusal')).checkRefusal(base);

/** Injects the core's dependencies and starts its page-wide listeners. Must run before the first request. */
export function wireCore(): void {
  setRequestHooks({
    choice: {
      serverFor: requestServer,
      serves: (path, base) => serviceServerFor(path) === base,
      markOffline: markServiceOffline,
    },
    phone: answerForPhone,
    // If its code can't be loaded, the next refusal tries again.
    unauthorized: (base) => void checkRefusal(base).catch(() => {}),
    stamp: stampChangedAt,
    log: { failed: recordFailure, succeeded: recordSuccess, watch: watchRequest },
  });
  for (const follow of [moveServiceOverrides, moveThreadServers, moveServerStatus, movePinnedServers]) {
    onServerMoved(follow);
  }
  followOtherTabs();
  pairingStore.subscribe(() => void syncBackgroundNotify());
  onServerChange(() => void deleteSavedLists());
  watchPageUnload();
  watchAppPause();
  setPhoneChats(addPhoneChats);
}
