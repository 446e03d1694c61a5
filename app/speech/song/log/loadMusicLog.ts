import { fetchMusicLog } from '~/core/api/media/musicBed';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { serverInUse } from '~/core/servers/pairings';

/** A server's log of the music that went with replies. It may name threads that no list has shown yet. */
export async function loadMusicLog(server: string, what: { limit: number; kind?: string }, signal: AbortSignal) {
  const entries = await fetchMusicLog(server, what, signal);
  if (!serverInUse(server)) return entries;
  for (const { session } of entries) if (session) rememberThreadServer(session, server);
  return entries;
}
