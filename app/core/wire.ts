import { statusOf } from '~/core/model/apiError';
import { watchRequest } from '~/core/native/mediaTrail';
import { pairingStore } from '~/core/servers/pairingStore';
import { onServersChange } from '~/core/servers/serverStore';
import { setLateFailures } from '~/lib/async/lateFailure';
import { setRetryRule } from '~/lib/async/worthRetry';
import { afterVisible } from '~/lib/dom/visibility';
import { writeStored } from '~/lib/storage';
import { deleteSavedLists } from './cache/db';
import { syncBackgroundNotify, watchAppPause } from './native/notify/backgroundNotify';
import { stampChangedAt } from './net/features/features';
import { setRequestHooks } from './net/requestHooks';
import { recordFailure, recordSuccess, watchPageUnload } from './net/requestLog';
import { watchMoves } from './net/routing/moved';
import { requestServer } from './net/routing/route';
import { currentPage, noteSource, standIn } from './net/routing/serviceServers';
import { retryWhenBack } from './net/serverReturns';
import { addPhoneChats, answerForPhone } from './phone/lazyPhone';
import { setPhoneChats } from './sessions/reads/phoneChats';

const checkRefusal = async (base: string) => (await import('./pairing/checkRefusal')).checkRefusal(base);

/** When a read that was refused is repeated: a server that restarts may refuse everything for a moment. */
const refusedAgainMs = 10_000;

/** Injects the core's dependencies and starts its page-wide listeners. Must run before the first request. */
export function wireCore(): void {
  setRequestHooks({
    choice: { serverFor: requestServer, standIn, currentPage, noteShown: noteSource },
    phone: answerForPhone,
    // If its code can't be loaded, the next refusal tries again.
    unauthorized: (base) => void checkRefusal(base).catch(() => {}),
    stamp: stampChangedAt,
    log: { failed: recordFailure, succeeded: recordSuccess, watch: watchRequest },
  });
  watchMoves();
  pairingStore.subscribe(() => void syncBackgroundNotify());
  onServersChange(() => void deleteSavedLists());
  setRetryRule((error, again) =>
    statusOf(error) === 401 ? afterVisible(refusedAgainMs, again) : retryWhenBack(error, again),
  );
  // Not part of the first load.
  const withNews = (use: (news: typeof import('./notices/lateNews')) => void) =>
    void import('./notices/lateNews').then(use).catch(() => {});
  setLateFailures({
    tell: (failure, begun) => withNews((news) => news.tellLateFailure(failure, begun)),
    retried: (begun) => withNews((news) => news.dropNewsOfChange(begun)),
  });
  watchPageUnload();
  // Earlier versions have kept whole lists there.
  writeStored('mivora.chat.changed', '');
  watchAppPause();
  setPhoneChats(addPhoneChats);
}
