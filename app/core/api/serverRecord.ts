import type * as v from 'valibot';
import { changesOver } from '~/core/net/routing/changesOver';
import { sameFields } from '~/lib/data/records';
import { get, type ServerOptions, save } from './call';

/**
 * A record that a server keeps, such as its language settings. The server may be some seconds behind, and may answer a
 * change with no more than “OK”; `isWhole` tells such an answer from the record. So what was changed here lies over what is
 * read until a read has it.
 */
export function serverRecord<T extends object>(
  path: string,
  schema: v.GenericSchema<unknown, T>,
  isWhole: (answer: T) => unknown,
) {
  const changes = changesOver<T>();
  const read = (options: ServerOptions) => get(path, schema, options);
  const fetch = (options: ServerOptions) => changes.readOver(options.at, () => read(options));

  /** Sends a change. `apply` makes it in what is read later, with what the server has answered, if it has. */
  async function change(body: object, apply: (now: T, answered?: T) => T, options: ServerOptions): Promise<T> {
    const answer = await save(path, body, schema, options);
    const answered = isWhole(answer) ? answer : undefined;
    changes.note(options.at, (now) => apply(now, answered));
    return answered ?? fetch(options);
  }

  return {
    fetch,
    /** The record as another device may have changed it, for a change that sends a whole list of it. */
    readToSend: (options: ServerOptions) => changes.readToSend(options.at, () => read(options)),
    change,
    /** Sends fields of the record. */
    set: (fields: Partial<T>, options: ServerOptions) =>
      change(fields, (now, answered) => ({ ...now, ...(answered ? sameFields(answered, fields) : fields) }), options),
  };
}

/**
 * A setting that needs no second request when a server answers its change with no more than “OK”: the schema of the answer
 * then falls back to what was asked. That lies over what is read, too.
 */
export function serverSetting<T extends object>(path: string, schema: v.GenericSchema<unknown, T>) {
  const changes = changesOver<T>();
  return {
    fetch: (options: ServerOptions) => changes.readOver(options.at, () => get(path, schema, options)),
    async save<A extends Partial<T>>(body: object, answer: v.GenericSchema<unknown, A>, options: ServerOptions) {
      const answered = await save(path, body, answer, options);
      changes.note(options.at, (now) => ({ ...now, ...answered }));
      return answered;
    },
  };
}
