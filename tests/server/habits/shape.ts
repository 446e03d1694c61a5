import { isRecord } from '~/lib/data/records';
import type { Json } from '../http/answers';
import type { Change } from '../http/fields';
import type { SeenRequest } from '../http/requests';

/** How a server writes its answers, and reads what it gets. */
export interface Shape {
  /** Every field of its answers and events passes this. */
  field: Change;
  /** What stands in place of the answer to a change that tells nothing new. */
  acknowledge(path: string): null | 'OK';
  /** Turns what clients send into the server's own ids. */
  read(request: SeenRequest): SeenRequest;
}

/** Fields that hold an id which the server has made up. Others name one of several known things, such as a model. */
const idFields =
  /\.(id|key|tool_use_id|up_to|txn_id)$|^\/search\.messages\.\d+\.message$|^\/devices?\b.*\.(self|phone|by|stage_by|follow|(pause_for|follow_from|projects)\.\d+)$/;
const namedThings =
  /models|prompts|choosable|keeps|intents|services|providers|networks?|spaces|fields|filters|sort|options|open_in|apps|presets\.\d+\.id|downloads|mood\.id|music-bed\.|rooms\.|moods|patterns|voices|outputs|speakers|harness|reactions/;

const firstNumber = 9_000_001;

const isEmpty = (value: unknown) =>
  value === '' || value === null || (typeof value === 'object' && Object.keys(value).length === 0);

/** An empty list that says something: who may use no service is not who may use all of them. */
const saysNone = /^\/settings\/people\.people\.\d+\.services$/;

/** A sum that tells texts apart. */
const sumOf = (text: string) => [...text].reduce((sum, letter) => sum * 31 + letter.charCodeAt(0), 7) | 0;

/**
 * A server that numbers its things, leaves out empty fields or says null for them, has fields that nobody knows, and
 * acknowledges a change with a word.
 */
export function otherShape(): Shape {
  const numbers = new Map<string, number>();
  const ids = new Map<number, string>();
  const numberOf = (id: string) => {
    const number = numbers.get(id) ?? firstNumber + numbers.size;
    numbers.set(id, number);
    ids.set(number, id);
    return number;
  };
  /** In an address everything is text. In a body only a number is an id, but for those of messages. */
  const inAddress = (text: string) => text.replace(/\b9\d{6}\b/g, (number) => ids.get(Number(number)) ?? number);
  const inBody = (value: unknown): unknown => {
    if (typeof value === 'number') return ids.get(value) ?? value;
    if (Array.isArray(value)) return value.map(inBody);
    if (!isRecord(value)) return value;
    return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, inBody(inner)]));
  };

  return {
    field(value, place) {
      if (idFields.test(place) && typeof value === 'string' && value && !namedThings.test(place))
        return numberOf(value);
      if (!isRecord(value) || Array.isArray(value)) return value;
      const kept = Object.entries(value).flatMap(([name, inner]): [string, unknown][] => {
        if (!isEmpty(inner) || saysNone.test(`${place}.${name}`)) return [[name, inner]];
        return sumOf(place + name) % 2 ? [] : [[name, null]];
      });
      // A record that only holds null says something by being there: a chat is muted without an end.
      if (kept.length === 0) return value;
      return Object.fromEntries('id' in value ? [...kept, ['revision', { by: 7 }]] : kept);
    },
    acknowledge: (path) => (sumOf(path) % 2 ? null : 'OK'),
    read(request) {
      const body = inBody(request.body) as Json;
      for (const name of ['id', 'reply_to', 'up_to']) {
        if ('session' in body && typeof body[name] === 'string') body[name] = inAddress(body[name]);
      }
      return { ...request, body, path: inAddress(request.path), query: inAddress(request.query) };
    },
  };
}
