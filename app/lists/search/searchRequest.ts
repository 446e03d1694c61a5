import type { SearchChoices } from './searchChoices';

export const minQueryLength = 2;

const daysBack = { week: 7, month: 30, year: 365 };

/** The time in seconds at which a "when" choice begins; none for any time. */
export function searchSince(when: SearchChoices['when'], now: number): number | undefined {
  if (when === 'any') return undefined;
  if (when === 'day') return Math.floor(new Date(now).setHours(0, 0, 0, 0) / 1_000);
  return Math.floor(now / 1_000) - daysBack[when] * 86_400;
}

const roomOptions = { all: undefined, coding: 'none', rooms: 'only' };

/** The choices that the server must know of. The others only change what is shown of its answer. */
export const requestChoices = ({ tools, sort, who, when, kind, sections, server }: SearchChoices) => ({
  tools,
  sort: sort === 'thread' ? 'newest' : sort,
  who: who === 'anyone' ? undefined : who,
  when,
  rooms: roomOptions[kind],
  memory: sections.includes('memory'),
  server: server ?? undefined,
});
