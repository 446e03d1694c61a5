/*
 * Turns each tap on a notification into a navigation. A tapped session goes straight to its
 * thread, while a tapped route is first split into a target, a wish to listen and a pending
 * microphone request. Where listening is wanted, the start request travels in the router's state,
 * so the page that opens can pick it up.
 */
import { useEffect, useEffectEvent } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { answerMicAskAt } from '~/core/api/speech/micAsk';
import { threadPath } from '~/core/links/threadPath';
import { onNotificationOpen } from '~/core/native/notify/taps';
import { isOtherServerInUse, isPaired } from '~/core/pairing/pairings';
import { baseKeyOf, currentServerBase } from '~/core/pairing/serverBase';
import type { ListenRequest } from '~/core/speech/listenRequest';
import { readNotifiedRoute } from './notifiedRoute';

const isServer = (base: string) => baseKeyOf(base) === baseKeyOf(currentServerBase()) || isOtherServerInUse(base);

/** Opens what the user taps among the phone's notifications and bubbles. */
export function useNotificationTaps(): void {
  const navigate = useNavigate();
  const { pathname } = useLocation();

  // As an effect event this reads the latest pathname, so the subscription below needn't be
  // renewed after each navigation.
  const openNotifiedRoute = useEffectEvent((route: string) => {
    const { to, listens, ask } = readNotifiedRoute(route, isServer);
    if (!listens) return void navigate(to);
    if (!isPaired()) return void navigate('/');
    // Listening starts here even if the other device cannot be notified.
    if (ask) answerMicAskAt(ask.id, ask.server).catch(() => {});
    const start: ListenRequest = { kind: 'assist', at: Date.now() };
    // Matches "/new" and "/new?x=1" but not "/newer"; other targets get the start without the
    // request's id.
    if (!/^\/new(\?|$)/.test(to)) return void navigate(to, { state: { start } });
    const state = ask ? { start, micAsk: ask.id } : { start };
    // A tap while a new chat is open replaces its history entry, so Back doesn't lead through two.
    void navigate(to, { replace: pathname === '/new', state });
  });

  useEffect(
    () =>
      onNotificationOpen(
        (session) => void navigate(threadPath(session)),
        (route) => openNotifiedRoute(route),
      ),
    [navigate],
  );
}
