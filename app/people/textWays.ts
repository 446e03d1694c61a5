import { fetchTextOptions, type TextOption, type TextOptions } from '~/core/api/people/contacts';
import { useLoad } from '~/lib/async/useLoad';

/** Identifies one way to text a person. */
export const textWayKey = ({ service, address }: Pick<TextOption, 'service' | 'address'>) => `${service} ${address}`;

/** Whether a way has a chat already, or the server can start one. */
export const canUseWay = (way: TextOption, ways: TextOptions) => Boolean(way.room) || ways.can_start;

/** The ways to text a person: null without one, while loading and after a failure. */
export function useTextWays(contact: { id: string } | null | undefined) {
  const id = contact?.id ?? null;
  const { data, error, reload } = useLoad(id, (signal) => fetchTextOptions(id ?? '', signal));
  return { ways: data ?? null, error: error?.message ?? '', reload };
}
