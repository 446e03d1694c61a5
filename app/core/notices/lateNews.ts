import { SlowAnswer } from '~/core/api/media/transport';
import { errorText, isNotInDemo, statusOf } from '~/core/model/apiError';
import { quoteOf } from '~/core/model/sharedFiles';
import { threadPath } from '~/core/net/links/threadLinks';
import { lastingKey, storedPairings } from '~/core/servers/pairings';
import { onServersChange } from '~/core/servers/serverStore';
import { newChatDraftKey, staysHere } from '~/core/sessions/drafts/drafts';
import { sessionTitle } from '~/core/sessions/rows/knownSessions';
import { choicesOf, isFailedMessage, type Outgoing, onCutOff, settleCutOff } from '~/core/sessions/sends/sends';
import { translate } from '~/i18n/runtime';
import type { Begun } from '~/lib/async/lateFailure';
import { toError } from '~/lib/async/toError';
import { clip, collapseSpaces, dotted } from '~/lib/text';
import { dropNews, dropNewsAbout, type News, sessionIn, tellLate } from './newsList';

const longestQuote = 60;
/** A line has room for a title, and for what went wrong. */
const longestThing = 40;

/** The words of a message as notices name it. */
export const shortQuote = (text: string) => clip(collapseSpaces(quoteOf(text)), longestQuote);

/** Says why words were not sent, or that nobody knows whether they were, and leads to them. */
export function unsentNews(draftKey: string, { text, ...outgoing }: Outgoing, failure: unknown): News {
  // A failed message stands there and says why. Words that are back in their box don't.
  const common = { failed: true, ready: isFailedMessage(draftKey, text) };
  const isUnknown = statusOf(failure) === 0;
  const why = isUnknown ? translate('thread.maybeSent') : errorText(failure);
  if (draftKey !== newChatDraftKey) {
    const path = staysHere(draftKey) ? undefined : threadPath(draftKey);
    const title = sessionTitle(draftKey);
    const said = isUnknown ? dotted(title, why) : translate('thread.notSentTo', { title, why });
    return { ...common, text: dotted(shortQuote(text), said), path };
  }
  if (isUnknown) return { ...common, text: dotted(shortQuote(text), why), path: '/new' };
  const name = choicesOf(outgoing)?.person?.name;
  const about = { words: shortQuote(text), why, name };
  return { ...common, text: translate(name ? 'newChat.couldNotText' : 'newChat.couldNotStart', about), path: '/new' };
}

/** Says of words that never left only that, or why, and leads to them. */
export const leftNews = (draftKey: string, outgoing: Outgoing, why: string): News => ({
  ...unsentNews(draftKey, outgoing, why),
  text: dotted(shortQuote(outgoing.text), why),
});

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
  if (pressed.includes(name)) return pressed;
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
    onCutOff(({ session, send, failure }) =>
      tellLate(leftNews(session, send, failure.error || translate('thread.maybeSent'))),
    ),
  ];
  settleCutOff();
  return () => {
    for (const stop of stops) stop();
  };
}
