import * as v from 'valibot';
import { unclearAnswer } from '~/core/model/apiError';
import { get, rawAnswer, save, withQuery } from '~/core/net/call';
import type { Answer, RequestOptions } from '~/core/net/request';
import { changesByList } from '~/core/net/routing/changesByList';
import { serverOf } from '~/core/net/routing/threadServers';
import { sameFields } from '~/lib/data/records';

/** Whose record it is: a server's, or that of a thread. */
type Owner = RequestOptions & ({ server: string } | { session: string });

/**
 * Settings that a server keeps, for itself or for each thread. It may be some seconds behind, and may answer a change with no
 * more than “OK”. So what was changed here lies over what is read until a read has it. An answer that has one of the
 * `essentials` is the record itself.
 */
export function serverRecord<T extends object>(
  path: string,
  schema: v.GenericSchema<unknown, T>,
  essentials: (keyof T)[],
) {
  const isWhole = (told: Partial<T>) => essentials.some((field) => told[field] !== undefined && told[field] !== '');
  const changes = changesByList<T>();
  const placeOf = ({ session = '', server = serverOf(session) }: Owner) => [session, server] as const;

  async function read(owner: Owner): Promise<{ record: T; told: Partial<T> }> {
    return parse(await get(withQuery(path, { session: owner.session }), rawAnswer, owner));
  }
  function parse(answer: Answer) {
    const record = v.parse(schema, answer);
    const given = Object.fromEntries(Object.entries(answer).filter(([, value]) => value !== null));
    return { record, told: sameFields(record, given) };
  }
  const fetch = (owner: Owner) => changes.readOver(...placeOf(owner), async () => (await read(owner)).record);

  /**
   * Sends a change. `apply` makes it in what is read later, with those fields that the server has answered. It takes a
   * default from `read`, as `now` may still have an earlier choice in its place.
   */
  async function change(body: object, apply: (now: T, told: Partial<T>, read: T) => T, owner: Owner): Promise<T> {
    const { session } = owner;
    const { record, told } = parse(await save(path, { ...body, ...(session && { session }) }, rawAnswer, owner));
    changes.note(...placeOf(owner), (now, read) => apply(now, told, read));
    if (isWhole(told)) return record;
    // It is changed, whether or not that can be read.
    return fetch(owner).catch((error) => changes.now(...placeOf(owner)) ?? Promise.reject(error));
  }

  return {
    fetch,
    /** What a component shows of a read, also after the next change. */
    useOver: (owner: Owner, read: T | undefined) => changes.useOver(...placeOf(owner), read),
    /** The record as another device may have changed it, for a change that sends a whole list of it. */
    readToSend: (owner: Owner) =>
      changes.readToSend(...placeOf(owner), async () => {
        const { record, told } = await read(owner);
        // A list made of nothing would take away all that is in the server's.
        if (!isWhole(told)) throw unclearAnswer();
        return record;
      }),
    change,
    /** Sends fields of the record. */
    set: (fields: Partial<T>, owner: Owner) =>
      change(fields, (now, told) => ({ ...now, ...fields, ...sameFields(told, fields) }), owner),
  };
}
