import { fetchMediaPeople, type PersonPlace } from '~/core/api/media/mediaLibrary';

/** How long the server gets to look up the people that it did not know yet. */
const askAgainMs = 20_000;

export type Places = Record<string, PersonPlace>;

/** Asks where people are from, and once more if some are not known yet. Returns a function that stops it. */
export function loadPlaces(kind: string, names: string[], onPlaces: (places: Places) => void): () => void {
  const stopped = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const ask = async (isFirst: boolean) => {
    const answer = await fetchMediaPeople(kind, names, stopped.signal).catch(() => undefined);
    if (!answer || stopped.signal.aborted) return;
    onPlaces(answer.places);
    if (isFirst && Object.keys(answer.places).length < names.length) timer = setTimeout(() => ask(false), askAgainMs);
  };
  void ask(true);
  return () => {
    stopped.abort();
    clearTimeout(timer);
  };
}
