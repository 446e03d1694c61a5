import { useEffect } from 'react';
import { fetchNews } from '~/core/api/server/news';
import { isPaired } from '~/core/pairing/pairings';
import { sameServerCheck, serverStore } from '~/core/pairing/serverStore';
import { useStore } from '~/lib/store';

const relaySession = serverStore('');
const asked = serverStore(false);

/** Names the news conversation whose replies the server passes on to the app's makers. */
export const setNewsRelay = (session: string) => relaySession.set(session);

function loadOnce(): void {
  if (asked.get() || !isPaired()) return;
  asked.set(true);
  const isSameServer = sameServerCheck();
  fetchNews().then(
    ({ relay, session }) => isSameServer() && setNewsRelay(relay ? session : ''),
    // The next conversation asks again.
    () => isSameServer() && asked.set(false),
  );
}

/** Whether replies in this conversation go to the app's makers. */
export function useNewsRelay(session: string | undefined): boolean {
  useEffect(loadOnce, []);
  return useStore(relaySession, (relay) => relay !== '' && relay === session);
}
