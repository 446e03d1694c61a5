import { createHash } from 'node:crypto';
import { type Feed, Subscription } from '../../server/http/Feed';
import type { StandIn } from '../../server/StandIn';

/** Returns what to send in place of a value. `place` names the route and the field, such as "/me.user.name". */
export type Spoil = (value: unknown, place: string) => unknown;

function spoilFields(value: unknown, place: string, spoil: Spoil): unknown {
  const field = (inner: unknown, name: string | number) =>
    spoil(spoilFields(inner, `${place}.${name}`, spoil), `${place}.${name}`);
  if (Array.isArray(value)) return value.map(field);
  if (value?.constructor !== Object) return value;
  return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, field(inner, name)]));
}

/** From now on every field of the server's JSON answers, and of the events of its streams, passes `spoil`. */
export function spoilAnswers({ routes }: StandIn, spoil: Spoil): void {
  const spoiledFeeds = new Set<Feed>();
  function spoilLaterEvents(feed: Feed): void {
    if (spoiledFeeds.has(feed)) return;
    spoiledFeeds.add(feed);
    const push = feed.push.bind(feed);
    feed.push = (name, data) => push(name, spoilFields(data, name, spoil));
  }

  for (const route of routes) {
    const { handle, path } = route;
    route.handle = async (request, server) => {
      const answer = await handle(request, server);
      if (!(answer instanceof Subscription)) return spoilFields(answer, path, spoil) as typeof answer;
      spoilLaterEvents(answer.feed);
      const events = answer.firstEvents.map(([name, data]): [string, unknown] => [
        name,
        spoilFields(data, name, spoil),
      ]);
      return answer.feed.subscribe(...events);
    };
  }
}

const wrongValues = [null, null, undefined, 'text', '', -1, 1e21, true, [], [null], {}, { a: {} }, 'constructor'];

/** Gives about one field in eight a value of the wrong type. The same seed picks the same fields. */
export const wrongTypes =
  (seed: string): Spoil =>
  (value, place) => {
    const hash = createHash('sha1').update(`${seed} ${place}`).digest();
    return hash.readUInt8(0) % 8 === 0 ? wrongValues[hash.readUInt8(1) % wrongValues.length] : value;
  };

const script = 'window.scriptRan=true';
const markup = `<img src=x onerror="${script}"><script>${script}</script> [link](javascript:${script}) [[javascript:${script}][link]]`;

/** Turns addresses into scripts, and adds markup and a very long word to texts. Ids stay, so that the rows still show. */
export const hostileTexts: Spoil = (value, place) => {
  if (typeof value !== 'string') return value;
  if (/^https?:/.test(value) || /(url|href|link)$/i.test(place)) return `javascript:${script}`;
  const isText = value.includes(' ') || /^[A-Z][a-z]/.test(value);
  return isText ? `${value} ${markup} ${'long'.repeat(250)}` : value;
};
