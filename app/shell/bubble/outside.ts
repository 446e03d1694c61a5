import * as v from 'valibot';
import { openBubble, openInFullApp } from '~/core/native/notify/bubbles';
import { threadInPath } from '~/core/net/links/threadLinks';
import { loadCachedTargets } from '~/core/sessions/cachedLists';
import { boxOf } from '~/core/sessions/drafts/box';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { refreshSessions } from '~/core/sessions/sessions';
import { maybe, text } from '~/lib/data/fields';
import { sleep } from '~/lib/time';
import { currentBubble, withNewBubble } from './bubble';

/** A router location. */
interface AppPlace {
  pathname: string;
  search: string;
  hash: string;
  state?: unknown;
}

type Destination =
  | { kind: 'bubble'; session: string; title: string /** A chat with people. */; room: boolean }
  | { kind: 'app'; route: string };

const routeOf = ({ pathname, search, hash }: AppPlace) => pathname + search + hash;

/**
 * Where to open a location outside this bubble: a thread in its own bubble, anything else in the full app. Only threads
 * on the current server can be opened as bubbles from here.
 */
export function bubbleDestination(place: AppPlace): Destination {
  const thread = threadInPath(place.pathname);
  const elsewhere = new URLSearchParams(place.search).has('server') || currentBubble()?.server !== undefined;
  if (!thread || thread.rest || elsewhere) return { kind: 'app', route: routeOf(place) };
  const row = knownSession(thread.session);
  return { kind: 'bubble', session: thread.session, title: row?.title ?? '', room: isRoom(row) };
}

/** The tap waits no longer for a title. */
const titleWaitMs = 3_000;

/** Like `bubbleDestination`, but fetches the thread's title if it is not cached. */
async function findDestination(place: AppPlace): Promise<Destination> {
  await loadCachedTargets();
  const known = bubbleDestination(place);
  if (known.kind === 'app' || known.title) return known;
  await Promise.race([refreshSessions().catch(() => {}), sleep(titleWaitMs)]);
  return bubbleDestination(place);
}

const handedOver = maybe(v.object({ carry: v.object({ text: v.string(), kept: text }) }));

/** A new chat becomes a bubble, too. It gets its first words as a draft, as the router's state stays in this page. */
function openNewChat(place: AppPlace): Promise<boolean> {
  const words = v.parse(handedOver, place.state)?.carry;
  const box = boxOf(newChatDraftKey);
  if (words?.kept) box.take(words.kept);
  if (words) box.put({ text: words.text });
  return openInFullApp(withNewBubble(routeOf(place)));
}

/** Opens a location outside the bubble, which stays on its thread. */
export async function openOutsideBubble(place: AppPlace): Promise<void> {
  if (place.pathname === '/new') return void (await openNewChat(place));
  const to = await findDestination(place);
  if (to.kind === 'bubble' && (await openBubble(to.session, to.title, to.room)) === 'ok') return;
  await openInFullApp(routeOf(place));
}
