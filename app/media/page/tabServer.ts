import { serviceServerFor, servicesVersion } from '~/core/net/routing/services';
import { serversInUse } from '~/core/pairing/pairings';
import { useStore } from '~/lib/store';
import { replyServer } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import type { MediaTab } from './tabNames';

/** Where the things of a tab come from, if not from the music. */
const paths: Partial<Record<MediaTab, string>> = { practice: '/practice', watch: '/watch' };

/** The name of the server whose things a tab shows; empty where the user has only one. */
export function useTabServer(tab: MediaTab): string {
  const speaks = useSpeech(replyServer);
  return useStore(servicesVersion, () => {
    const servers = serversInUse();
    if (servers.length < 2) return '';
    const at = tab === 'chats' ? speaks : serviceServerFor(paths[tab] ?? '/music');
    return servers.find(({ base, current }) => (at ? base === at : current))?.name ?? '';
  });
}
