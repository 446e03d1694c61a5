import { fetchSentences } from '~/core/api/speech/speech';
import { threadServer } from '~/core/net/routing/threadServers';
import { serverStore } from '~/core/pairing/serverStore';

const requests = serverStore<ReadonlyMap<string, Promise<string[]>>>(new Map());

/** The sentences of a thread's spoken reply, fetched once. A failure gives none, and the next call asks again. */
export function messageSentences(session: string, id: number): Promise<string[]> {
  // The id means another reply on any server but the thread's own.
  const server = threadServer(session);
  const key = `${server} ${id}`;
  const known = requests.get().get(key);
  if (known) return known;
  const request = fetchSentences(id, server).then(
    ({ sentences }) => sentences,
    () => {
      requests.set((all) => new Map([...all].filter(([other]) => other !== key)));
      return [];
    },
  );
  requests.set((all) => new Map(all).set(key, request));
  return request;
}
