import { setRetryRule } from '~/lib/async/worthRetry';
import { deleteSavedLists } from './cache/db';
import { syncBackgroundNotify, watchAppPause } from './native/notify/backgroundNotify';
import { statusOf } from './net/apiError';
import { stampChangedAt } from './net/features/features';
import { watchRequest } from './net/mediaTrail';
import { setRequestHooks } from './net/requestHooks';
import { recordFailure, recordSuccess, watchPageUnload } from './net/requestLog';
import { followOtherTabs, onServerMoved } from './net/routing/moved';
import { movePinnedServers } from './net/routing/pinnedServers';
import { requestServer } from './net/routing/route';
import { moveServerStatus } from './net/routing/serverStatus';
import { markServiceOffline, moveServiceOverrides, serviceServerFor } from './net/routing/services';
import { moveThreadServers } from './net/routing/threadServers';
import { retryWhenBack } from './net/serverReturns';
import { pairingStore } from './pairing/pairings';
import { onLetIn } from './pairing/refusal';
import { onServersChange } from './pairing/serverStore';
import { moveUnfinished } from './pairing/unfinished';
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
  for (const follow of [moveServiceOverrides, moveThreadServers, moveServerStatus, movePinnedServers, moveUnfinished]) {
    onServerMoved(follow);
  }
  followOtherTabs();
  pairingStore.subscribe(() => void syncBackgroundNotify());
  onServersChange(() => void deleteSavedLists());
  setRetryRule((error, again) => (statusOf(error) === 401 ? onLetIn(again) : retryWhenBack(error, again)));
  watchPageUnload();
  watchAppPause();
  setPhoneChats(addPhoneChats);
}
