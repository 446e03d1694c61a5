import { syncBackgroundNotify } from './native/notify/backgroundNotify';
import { recordFailure, recordSuccess } from './net/log';
import { watchRequest } from './net/mediaTrail';
import { onServerMoved } from './net/moved';
import { movePinnedServers } from './net/pinnedServers';
import { requestServer } from './net/route';
import { fillSeams } from './net/seams';
import { moveServerStatus } from './net/serverStatus';
import { markServiceOffline, serviceServerFor } from './net/serviceRoute';
import { moveServiceOverrides } from './net/services';
import { stampChangedAt } from './net/stamp';
import { moveThreadServers, rememberThreadServer } from './net/threadServers';
import { pairingsVersion } from './pairing/pairings';
import { addPhoneChats, answerForPhone } from './phone/door';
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
