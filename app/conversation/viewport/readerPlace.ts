import { readTab, writeTab } from '~/lib/storage';

/** The first message in sight, and how far below the top of the view it begins. */
export interface ReaderPlace {
  id: string;
  offset: number;
}

const keyOf = (historyKey: string) => `mivora.place.${historyKey}.row`;

/** Remembers where the user was reading when they left a conversation. Without a place, it opens at its end again. */
export const saveReaderPlace = (historyKey: string, place?: ReaderPlace): void =>
  writeTab(keyOf(historyKey), place ? `${place.offset} ${place.id}` : '');

export function savedReaderPlace(historyKey: string): ReaderPlace | undefined {
  const [, offset, id] = /^(-?\d+) (.+)$/.exec(readTab(keyOf(historyKey))) ?? [];
  return id ? { id, offset: Number(offset) } : undefined;
}
