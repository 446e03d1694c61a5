import { syncBackgroundNotify } from './native/notify/backgroundNotify';
import { watchRequest } from './net/log/mediaTrail';
import { recordFailure, recordSuccess } from './net/log/requestLog';
import { onServerMoved } from './net/routing/moved';
import { movePinnedServers } from './net/routing/pinnedServers';
import { requestServer } from './net/routing/route';
import { moveServerStatus } from './net/routing/serverStatus';
import { markServiceOffline, serviceServerFor } from './net/routing/serviceRoute';
import { moveServiceOverrides } from './net/routing/services';
import { moveThreadServers, rememberThreadServer } from './net/routing/threadServers';
import { fillSeams } from './net/seams';
import { stampChangedAt } from './net/stamp';
import { pairingsVersion } from './pairing/pairings';
import { addPhoneChats, answerForPhone } from './phone/lazyPhone';
import { setPhoneChats } from './sessions/reads/across';

/** Puts the core together: the request layer is given what itself sends requests. Runs before anything asks a server. */
export function wireCore(): void {
  fillSeams({
    choice: {
      serverFor: requestServer,
      rememberThread: rememberThreadServer,
      serves: (path, base) => serviceServerFor(path) === base,
      markOffline: markServiceOffline,
    },
    phone: answerForPhone,
    stamp: stampChangedAt,
    log: { failed: recordFailure, succeeded: recordSuccess, watch: watchRequest },
  });
  for (const follow of [moveServiceOverrides, moveThreadServers, moveServerStatus, movePinnedServers]) {
    onServerMoved(follow);
  }
  pairingsVersion.subscribe(() => void syncBackgroundNotify());
  setPhoneChats(addPhoneChats);
}
