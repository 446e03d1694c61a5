import { useEffect } from 'react';
import { fetchNews } from '~/core/api/server/news';
import { isPaired } from '~/core/pairing/pairings';
import { createStore, useStore } from '~/lib/store';

const relaySession = createStore('');
let asked = false;

/** Names the news conversation whose replies the server passes on to the app's makers. */
export const setNewsRelay = (session: string) => relaySession.set(session);

function loadOnce(): void {
  if (asked || !isPaired()) return;
  asked = true;
  fetchNews().then(
    ({ relay, session }) => setNewsRelay(relay ? session : ''),
    () => {},
  );
}

/** Whether replies in this conversation go to the app's makers. */
export function useNewsRelay(session: string | undefined): boolean {
  useEffect(loadOnce, []);
  return useStore(relaySession, (relay) => relay !== '' && relay === session);
}
