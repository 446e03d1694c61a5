import { useEffect, useRef, useState } from 'react';
import { useLocation, useNavigationType, useSearchParams } from 'react-router';
import * as v from 'valibot';
import { newChatBeside } from '~/conversation/new/route';
import { type Jump, type ReaderPlace, savedReaderPlace } from '~/conversation/viewport/jumpToMessage';
import { errorText } from '~/core/model/apiError';
import type { SessionRow } from '~/core/model/sessionRow';
import { withQuery } from '~/core/net/call';
import { usePageServer } from '~/core/net/pageServer';
import { isSameServer } from '~/core/net/routing/byServer';
import { targetsStore } from '~/core/sessions/cachedLists';
import { listenRequest } from '~/core/speech/listenRequest';
import type { LiveThread } from '~/core/thread/LiveThread';
import { translate } from '~/i18n/runtime';
import { flag, maybe, text } from '~/lib/data/fields';
import { useStore } from '~/lib/store';
import { hasScreen } from '~/shell/nav/hasScreen';
import { useLayoutPending } from '~/shell/start/bootCover';

const arrival = v.object({
  /** Shown until the thread's own title is known. */
  title: text,
  /** The first status note. */
  notice: text,
  /** The chat was only just started. */
  fresh: flag,
  /** The folder that the chat was started in. */
  cwd: text,
  /** A request to start listening. */
  start: maybe(listenRequest),
});

/** What the screen that opened a thread passes along in the navigation state. */
export type Arrival = v.InferOutput<typeof arrival>;

export const readArrival = (state: unknown): Arrival => v.parse(arrival, v.is(v.object({}), state) ? state : {});

const readTime = (text: string | null): number | null => {
  const time = Number(text);
  return Number.isFinite(time) && time > 0 ? time : null;
};

/**
 * Jumps to the message named in the URL, to the place where the user was before they went somewhere else, and to any
 * passed to `go`. Only the newest request is applied. `onFail` gets the reason when a message can't be loaded.
 */
export function useJumpFromUrl(thread: LiveThread, onFail: (why: string) => void, ownsUrl = true) {
  const [query] = useSearchParams();
  const [jumpTo, setJumpTo] = useState<Jump | null>(null);
  const asked = useRef(0);
  const { key } = useLocation();
  const isBack = useNavigationType() === 'POP';
  const [cameTo] = useState(() => (ownsUrl && isBack ? savedReaderPlace(key) : undefined));
  const left = useRef(cameTo);
  const at = ownsUrl ? query.get('at') : null;
  // Otherwise the end of the thread would show first.
  const [isFirstMissing, setIsFirstMissing] = useState(Boolean(cameTo || at));
  useLayoutPending(isFirstMissing);

  const go = async (id: string, time: number | null = null, terms: string[] = [], place?: ReaderPlace) => {
    asked.current += 1;
    const n = asked.current;
    const isWanted = () => n === asked.current;
    const stop = () => {
      if (!isWanted()) return;
      asked.current += 1;
      setJumpTo(null);
    };
    setJumpTo({ id: '', place, n, stop });
    try {
      const found = await thread.history.loadAround(id, time, isWanted);
      if (isWanted()) setJumpTo(found ? { id: found, terms, place, n } : null);
      if (isWanted() && !found && !place) onFail(translate('thread.messageGone'));
    } catch (error) {
      if (!isWanted()) return;
      setJumpTo(null);
      // Whoever only comes back has asked for nothing that could fail.
      if (!place) onFail(errorText(error));
    }
    // The browser draws the rows around it one frame later.
    requestAnimationFrame(() => setIsFirstMissing(false));
  };

  const time = readTime(query.get('t'));
  const terms = query.get('hl')?.split(' ').filter(Boolean);
  // biome-ignore lint/correctness/useExhaustiveDependencies: jump again only when the message id in the URL changes
  useEffect(() => {
    const place = left.current;
    left.current = undefined;
    if (place) void go(place.id, null, [], place);
    else if (at) void go(at, time, terms);
    else return;
    return () => {
      asked.current += 1;
      setJumpTo(null);
    };
  }, [at]);
  return { jumpTo, go };
}

/** The folders that chats were started in on this device, for those that the lists don't know yet. */
const cwdBySession = new Map<string, string>();

interface ThreadPlace {
  session: string;
  row: SessionRow | undefined;
  project: string | undefined;
  /** The working folder that the thread's stream reports. */
  liveCwd: string | null;
  /** The folder that the screen before started the thread in. */
  startedIn: string;
}

/** A thread's folder, and the addresses that depend on it. */
export function useThreadLinks({ session, row, project, liveCwd, startedIn }: ThreadPlace) {
  const server = usePageServer();
  const known = useStore(targetsStore, (targets) => targets?.places);
  useEffect(() => {
    if (startedIn) cwdBySession.set(session, startedIn);
  }, [session, startedIn]);

  const places = known?.filter((place) => !place.server || isSameServer(place.server.base, server));
  const place = places?.find(({ name }) => name === project) ?? places?.find(({ path }) => path === row?.cwd);
  const folder = place?.path || startedIn || cwdBySession.get(session);
  const cwd = liveCwd || row?.cwd || folder || '';
  return {
    cwd,
    newChatTo: newChatBeside(session, folder),
    docsLink: project && hasScreen('/docs') ? withQuery('/docs', { project, path: cwd || undefined, session }) : null,
  };
}
