/*
 * Connects the news offer to React: the route and the pairing go in through effects, and the sheet
 * comes out through a store, to be drawn only while it isn't null.
 */
import { useEffect, useState } from 'react';
import { fetchNews, openNewsThread } from '~/core/api/server/news';
import { raiseNewsNotice } from '~/core/notices/raise';
import { usePaired } from '~/core/servers/pairingHooks';
import { currentServerBase } from '~/core/servers/serverBase';
import { setThreadsHeld } from '~/core/thread/held';
import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { NewsOffer } from './NewsOffer';
import { newsEntries } from './newsEntries';
import { setNewsRelay } from './newsRelay';
import { unseenIds } from './startNews';

const LazyWhatsNewSheet = lazyPart(async () => (await import('./WhatsNewSheet')).WhatsNewSheet);

const createOffer = () =>
  new NewsOffer({
    clock: systemClock,
    entries: newsEntries,
    unseenIds,
    currentServer: currentServerBase,
    fetchNews,
    openNewsThread,
    setThreadsHeld,
    raiseNotice: raiseNewsNotice,
    setNewsRelay,
  });

/** Tells the user once what is new, or welcomes them after the first pairing. */
export function WhatsNewGate({ path }: { path: string }) {
  const paired = usePaired();
  // Passing the function itself makes one offer for the life of the gate. The offer remembers its
  // phase and its attempt, so a new one would ask the server again.
  const [offer] = useState(createOffer);
  const sheet = useStore(offer.sheet);
  useEffect(() => offer.update({ path, paired }), [offer, path, paired]);
  // This cleanup is an effect of its own so that it doesn't run at a change of path, which would
  // release the threads.
  useEffect(() => () => offer.stop(), [offer]);
  return sheet && <LazyWhatsNewSheet {...sheet} onClose={offer.closeSheet} />;
}
