import { useEffect, useEffectEvent, useRef } from 'react';
import { useLocation, useNavigate, useNavigationType } from 'react-router';
import { answerMicAskAt } from '~/core/api/speech/micAsk';
import { isNative } from '~/core/device/bridge';
import { claimMic } from '~/core/device/oneMic';
import { giveUpShares, isSharedIn, onShareIn, waitingShares } from '~/core/native/files/shareIn';
import { onAssistLaunch, onHandsFreeKey } from '~/core/native/launchKeys';
import { onNotificationOpen } from '~/core/native/notify/backgroundNotify';
import { turnScreenOff } from '~/core/native/screen';
import { threadInPath, threadPath } from '~/core/net/links/threadLinks';
import { pairingWith } from '~/core/net/routing/byServer';
import { useDemoMode, usePaired } from '~/core/servers/pairingHooks';
import { isPaired } from '~/core/servers/pairings';
import { currentServerBase, openPath } from '~/core/servers/serverBase';
import type { ListenRequest } from '~/core/speech/listenRequest';
import { steadyNow } from '~/lib/time';
import { isBubble } from '~/shell/bubble/bubble';
import { uncoverPage, watchTyping } from '~/shell/overlay/uncoverPage';
import { useContentShown } from './firstContent';

/** Where a tap on a notification leads. */
interface Opening {
  to: string;
  /** Start listening at once. */
  listens: boolean;
  /** Another device's request to use this microphone, and the server that it came from. */
  ask?: { id: string; server?: string };
}

/** Parses a notification's route. A server that this device does not use is ignored and never contacted. */
function readNotifiedRoute(route: string): Opening {
  const { pathname, searchParams } = new URL(route, 'https://app.invalid');
  if (searchParams.get('listen') !== '1') return { to: route, listens: false };
  const named = searchParams.get('server') ?? '';
  const server = named && pairingWith(named) ? named : undefined;
  const id = searchParams.get('ask');
  return {
    to: server ? `${pathname}?server=${encodeURIComponent(server)}` : pathname,
    listens: true,
    ...(id && (server || !named) && { ask: { id, server } }),
  };
}

/** Opens what the user taps among the phone's notifications and bubbles. */
function useNotificationTaps(): void {
  const navigate = useNavigate();
  const { pathname } = useLocation();

  /** Back leads neither from a page to itself, nor to one that was still on its way. */
  const show = (to: string, state?: object) => {
    const open = openPath();
    void navigate(to, { replace: open === to.split('?')[0] || open !== pathname, state });
  };
  const openThread = useEffectEvent((session: string) => show(threadPath(session)));
  const openNotifiedRoute = useEffectEvent((route: string) => {
    const { to, listens, ask } = readNotifiedRoute(route);
    if (!listens) return show(to);
    if (!isPaired()) return void navigate('/');
    // Listening starts here even if the other device cannot be notified.
    if (ask) answerMicAskAt(ask.id, ask.server ?? currentServerBase()).catch(() => {});
    const start: ListenRequest = { kind: 'assist', at: Date.now() };
    show(to, /^\/new(\?|$)/.test(to) && ask ? { start, micAsk: ask.id } : { start });
  });

  useEffect(
    () =>
      onNotificationOpen(
        (session) => openThread(session),
        (route) => openNotifiedRoute(route),
      ),
    [],
  );
}

/** Keeps words beside the box of a thread, or of a new chat. */
async function keepWords(session: string, text: string): Promise<void> {
  const [{ boxOf }, { newChatDraftKey }] = await Promise.all([
    import('~/core/sessions/drafts/box'),
    import('~/core/sessions/drafts/drafts'),
  ]);
  boxOf(session || newChatDraftKey).keep({ text });
}

/** The thread that is open, or whose page is still loading. */
const openThread = () => threadInPath(openPath())?.session ?? '';

/** The thread that the user sees in front: one that is docked over the page of another hides that one's text box. */
const threadInFront = (dockedThread: () => string) => openThread() && (dockedThread() || openThread());

/** The page of a thread, unless that is open. */
const otherPage = (session: string) => (session === openThread() ? undefined : threadPath(session));

/**
 * Returns a function that starts listening on the page that is open by then, or on another one. It closes what would hide
 * the microphone; words that were typed there wait beside the box. From the page of a background agent it leads to the
 * agent's thread.
 */
function useListen() {
  const navigate = useNavigate();
  return async (start: ListenRequest, other?: string) => {
    await uncoverPage((words) => keepWords(openThread(), words));
    const { search, hash } = location;
    const pathname = openPath();
    const isAgentPage = Boolean(threadInPath(pathname)?.rest);
    const to = other ?? (isAgentPage ? threadPath(openThread()) : undefined);
    if (to) {
      // Whoever turns to another agent has sent what they last said. It leaves while the question that it answers is still there.
      if (to !== '/new') claimMic(() => {});
      void navigate(to, { replace: to === pathname, state: { start } });
      return;
    }
    // The router's own location is still that of the last page while this one loads.
    void navigate({ pathname, search, hash }, { replace: true, state: { ...history.state?.usr, start } });
  };
}

/** A second press within this time starts a new conversation instead of continuing the open one. */
const repeatMs = 20_000;

/** The phone's assistant key starts listening: in the open thread, or else in a new conversation. */
function useAssistKey(dockedThread: () => string): void {
  const listen = useListen();
  const reopenedAt = useRef(0);

  const onAssist = useEffectEvent((shown: boolean, headset: boolean, dark: boolean) => {
    if (!isPaired()) {
      if (dark) void turnScreenOff();
      return;
    }
    const start: ListenRequest = { kind: 'assist', at: Date.now(), eyesFree: dark };
    const isRepeat = steadyNow() - reopenedAt.current <= repeatMs;
    const thread = threadInFront(dockedThread);
    const continuesThread = thread && (shown || headset) && !isRepeat;
    reopenedAt.current = continuesThread ? steadyNow() : 0;
    void listen(start, continuesThread ? otherPage(thread) : '/new');
  });
  useEffect(() => onAssistLaunch((...launch) => onAssist(...launch)), []);
}

/** The phone's hands-free key starts a reply to the thread being read aloud, or else to the open one. */
function useHandsFreeKey({ spokenThread, dockedThread }: LaunchListenersProps): void {
  const listen = useListen();
  const hasStarted = useContentShown();
  const isStarting = !threadInPath(useLocation().pathname) && !hasStarted;
  /** The time of a press that has started the app, while that is on its way to the last thread. */
  const startedBy = useRef<number>(undefined);

  const onHandsFree = useEffectEvent(async (at: number) => {
    startedBy.current = isStarting ? at : undefined;
    if (isStarting || !isPaired()) return;
    const spoken = await spokenThread(at).catch(() => '');
    // The user may have opened another thread while the server was asked.
    const target = spoken || threadInFront(dockedThread);
    if (!target) return;
    const start: ListenRequest = { kind: 'assist', at, eyesFree: true };
    void listen(start, otherPage(target));
  });
  useEffect(() => onHandsFreeKey((at) => void onHandsFree(at)), []);
  useEffect(() => {
    if (!isStarting && startedBy.current !== undefined) void onHandsFree(startedBy.current);
  }, [isStarting]);
}

/** These pages move on by themselves once the app is paired. */
const pairingPaths = ['/pairing', '/welcome'];

/**
 * Opens the page for what was shared with the app, also if the app had to be paired first, or was ended before the user
 * had chosen where it goes. What is not on its way is given up when the user goes back from that page. If a notification has
 * led away from it, Back returns to it.
 */
function useShares(): void {
  const navigate = useNavigate();
  const arrival = useNavigationType();
  const { pathname } = useLocation();
  const demo = useDemoMode();
  const hasStarted = useContentShown();
  const isOpen = pathname === '/share';
  const isReady = usePaired() && !demo && hasStarted && !pairingPaths.includes(pathname);

  const open = useEffectEvent(() => {
    const from = openPath();
    if (from !== '/share') void navigate('/share', { state: { from } });
  });
  useEffect(
    () =>
      onShareIn((share) => {
        // After it has restarted the app, the phone may hand over the same again.
        waitingShares.set((all) => (isSharedIn(all, share) ? all : [...all, share]));
        open();
      }),
    [],
  );
  useEffect(() => {
    if (isReady && !isBubble() && waitingShares.get().length) open();
  }, [isReady]);

  const leave = useEffectEvent(() => {
    // An unpaired app leads to pairing by itself, and back here afterwards.
    if (isPaired() && arrival === 'POP') giveUpShares();
  });
  useEffect(() => {
    if (isOpen) return () => leave();
  }, [isOpen]);

  useEffect(() => {
    if (!hasStarted || !isNative() || isBubble()) return;
    const start = async () => (await import('~/core/files/sharing')).startSharing();
    // The next start makes up for it.
    start().catch(() => {});
  }, [hasStarted]);
}

interface LaunchListenersProps {
  /** Asks which thread was read aloud at a time of this device, in ms; empty without one. */
  spokenThread: (at: number) => Promise<string>;
  /** The thread that is docked over the page; empty without one. */
  dockedThread: () => string;
}

/** Handles the ways the phone opens the app: a notification, the assistant and hands-free keys, a share. */
export function LaunchListeners(props: LaunchListenersProps): null {
  useEffect(() => watchTyping(), []);
  useNotificationTaps();
  useAssistKey(props.dockedThread);
  useHandsFreeKey(props);
  useShares();
  return null;
}
