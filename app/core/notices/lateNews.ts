import * as v from 'valibot';
import { SlowAnswer } from '~/core/api/media/transport';
import { threadInPath, threadPath } from '~/core/links/threadLinks';
import { errorText, isNotInDemo, statusOf } from '~/core/net/apiError';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { serverOf } from '~/core/net/routing/threadServers';
import { lastingKey, storedPairings } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { onServersChange } from '~/core/pairing/serverStore';
import { newChatDraftKey, staysHere } from '~/core/sessions/drafts/drafts';
import { sessionTitle } from '~/core/sessions/rows/knownSessions';
import { choicesOf, isFailedMessage, type Outgoing, onCutOff, settleCutOff } from '~/core/thread/sends';
import { quoteOf } from '~/core/thread/sharedFiles';
import { translate } from '~/i18n/runtime';
import type { Begun } from '~/lib/async/lateFailure';
import { toError } from '~/lib/async/toError';
import { flag, maybe, validItems } from '~/lib/data/fields';
import { without } from '~/lib/data/lists';
import { storedStore } from '~/lib/store';
import { clip, collapseSpaces, dotted } from '~/lib/text';

const lateLine = v.object({
  id: v.number(),
  /** The whole line. It names the thing. */
  text: v.string(),
  failed: flag,
  /** Where a tap leads, with the state of that page. */
  path: maybe(v.string()),
  state: v.optional(v.unknown()),
  /** The thing itself is at `path`, so nobody needs the line there. */
  ready: maybe(v.boolean()),
  /** What was tried. Trying it again ends the line. */
  about: maybe(v.string()),
  /** The key of the server that it is about. */
  server: v.string(),
});

/** What became of something whose page or sheet has gone. */
export type LateNews = v.InferOutput<typeof lateLine>;

export type News = Omit<LateNews, 'id' | 'server' | 'failed'> & { failed?: boolean };

const longestQuote = 60;
/** A line has room for a title, and for what went wrong. */
const longestThing = 40;
/** So much of a name tells it from others. */
const tellingLength = 25;

/** All tabs tell the same, the newest first. */
export const lateNews = storedStore('mivora.chat.lateNews', validItems(lateLine), []);

const dropNews = (isOver: (news: LateNews) => boolean) => lateNews.set((all) => without(all, isOver));

export const dismissNews = (id: number) => dropNews((news) => news.id === id);

/** Call it when something begins that may have failed before. */
export const dropNewsAbout = (about: string) => dropNews((news) => news.about === about);

const sessionIn = ({ path = '' }: Pick<News, 'path'>) => threadInPath(path.split('?')[0] ?? '')?.session;

const isSameNews = (one: News, other: News) =>
  one.path === other.path && one.about === other.about && (one.about !== undefined || one.text === other.text);

/** Tells the user wherever they are now. A failure stays until they have dealt with it. */
export function tellLate(news: News): void {
  const session = sessionIn(news);
  const server = serverKeyAt(session ? serverOf(session) : currentServerBase());
  const line = { failed: false, ...news, id: Date.now() + Math.random(), server };
  lateNews.set((all) => [line, ...all.filter((shown) => !isSameNews(shown, news))]);
}

/** Whether the page at this path shows by itself what a line tells. */
export const isShownAt = (pathname: string, { path, ready }: LateNews) => ready === true && path === pathname;

/** Call it when the user looks at a page. */
export const dropNewsShownAt = (pathname: string) => dropNews((news) => isShownAt(pathname, news));

/** The words of a message as notices name it. */
export const shortQuote = (text: string) => clip(collapseSpaces(quoteOf(text)), longestQuote);

/** Says why words were not sent, or that nobody knows whether they were, and leads to them. */
export function unsentNews(draftKey: string, { text, ...outgoing }: Outgoing, failure: unknown): News {
  // A failed message stands there and says why. Words that are back in their box don't.
  const common = { failed: true, ready: isFailedMessage(draftKey, text) };
  const why = statusOf(failure) === 0 ? translate('thread.maybeSent') : errorText(failure);
  if (draftKey !== newChatDraftKey) {
    const path = staysHere(draftKey) ? undefined : threadPath(draftKey);
    const notSent = translate('thread.notSentTo', { title: sessionTitle(draftKey), why });
    return { ...common, text: dotted(shortQuote(text), notSent), path };
  }
  if (statusOf(failure) === 0) return { ...common, text: dotted(shortQuote(text), why), path: '/new' };
  const name = choicesOf(outgoing)?.person?.name;
  const about = { words: shortQuote(text), why, name };
  return { ...common, text: translate(name ? 'newChat.couldNotText' : 'newChat.couldNotStart', about), path: '/new' };
}

/** Tells a change from others. One that its caller names may be tried again on any page, but not in another thread. */
function changeOf(begun: Begun): string | undefined {
  const { path, title, tried, pressed, name } = begun;
  if (!tried && !pressed) return undefined;
  return JSON.stringify(tried ? [sessionIn(begun), tried, name] : [path, title, pressed, name]);
}

/** Call it when a change begins that may have failed before, or has worked. */
export function dropNewsOfChange(begun: Begun): void {
  const change = changeOf(begun);
  if (change) dropNewsAbout(change);
}

/** Names the thing, or else the page, and what was pressed there, unless one of them or the reason says both. */
function labelOf(begun: Begun, why: string): string {
  const { title, tried, pressed = '' } = begun;
  const session = sessionIn(begun);
  const name = tried || (session ? sessionTitle(session) : title.replace(/ · Mivora$/, ''));
  // A long name may be cut off on the control.
  if (pressed.includes(name.slice(0, tellingLength))) return pressed;
  const thing = clip(name, longestThing);
  return name.includes(pressed) || why.includes(pressed) ? thing : dotted(thing, pressed);
}

/** Tells of something that has failed after its page, sheet or card had gone, and leads back. */
export function tellLateFailure(failure: Error, begun: Begun): void {
  if (isNotInDemo(failure)) return;
  // It may still go well.
  if (failure instanceof SlowAnswer) {
    failure.answer.catch((refusal) => tellLateFailure(toError(refusal), begun));
    return;
  }
  const { message } = failure;
  const text = translate('common.labelled', { label: labelOf(begun, message), value: message });
  tellLate({ text, failed: true, path: begun.path, about: changeOf(begun) });
}

function dropNewsOfLeftServers(): void {
  const paired = storedPairings().map(lastingKey);
  dropNews(({ server }) => !paired.includes(server));
}

/** Tells of what earlier pages left: their lines, and messages that didn't leave. Returns a function that stops it. */
export function startCutOffNews(): () => void {
  const stops = [
    onServersChange(dropNewsOfLeftServers),
    onCutOff(({ session, send, failure }) => {
      const why = failure.error || translate('thread.maybeSent');
      tellLate({ ...unsentNews(session, send, why), text: dotted(shortQuote(send.text), why) });
    }),
  ];
  settleCutOff();
  return () => {
    for (const stop of stops) stop();
  };
}
