import { fetchSentences } from '~/core/api/speech/speech';
import { serverStore } from '~/core/pairing/serverStore';

/** Ids of spoken replies belong to one server. */
const requests = serverStore<ReadonlyMap<number, Promise<string[]>>>(new Map());

/** The sentences of a spoken reply, fetched once. A failure gives none, and the next call asks again. */
export function messageSentences(id: number): Promise<string[]> {
  const known = requests.get().get(id);
  if (known) return known;
  const request = fetchSentences(id).then(
    ({ sentences }) => sentences,
    () => {
      requests.set((all) => new Map([...all].filter(([other]) => other !== id)));
      return [];
    },
  );
  requests.set((all) => new Map(all).set(id, request));
  return request;
}
