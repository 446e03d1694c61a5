import { isSameServer } from '~/core/net/routing/byServer';
import { useServersInUse } from '~/core/servers/pairingHooks';
import { useServiceServer } from '~/shell/controls/servers/serviceServer';
import { replyServer } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import type { MediaTab } from './tabNames';

/** Where the things of a tab come from, if not from the music. */
const paths: Partial<Record<MediaTab, string>> = { practice: '/practice', watch: '/watch' };

/** The name of the server whose things a tab shows; empty where the user has only one. */
export function useTabServer(tab: MediaTab): string {
  const servers = useServersInUse();
  const speaks = useSpeech(replyServer);
  const provider = useServiceServer(paths[tab] ?? '/music');
  const server = tab === 'chats' ? speaks : provider;
  return (servers.length > 1 && servers.find(({ base }) => isSameServer(base, server))?.name) || '';
}
