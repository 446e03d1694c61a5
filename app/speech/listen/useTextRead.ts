import { useEffect } from 'react';
import { createStore, useStore } from '~/lib/store';

/**
 * The text that was on screen as its reading began, by its page's key. The voice goes on with it, and names its lines, whatever
 * has been changed since. Whoever leaves the page and comes back finds it here.
 */
const textRead = createStore<{ key: string; text: string } | null>(null);

/** Call it when a reading begins anew: it reads the text that is on screen now. */
export const forgetTextRead = () => textRead.set(null);

/** The text whose lines the voice names, which is the one on screen unless that has changed since it began. */
export function useTextRead(key: string, shown: string | undefined, isReading: boolean): string | undefined {
  const held = useStore(textRead, (read) => (read?.key === key ? read.text : undefined));
  useEffect(() => {
    if (isReading && held === undefined && shown !== undefined) textRead.set({ key, text: shown });
    if (!isReading && held !== undefined) forgetTextRead();
  }, [key, shown, isReading, held]);
  return held ?? shown;
}
