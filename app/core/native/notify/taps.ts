/*
 * Turns two kinds of shell event, a tapped local notification and the notifier's own open event,
 * into a call to either the session or the route listener.
 */
import * as v from 'valibot';
import { listen } from '~/core/native/bridge';
import { field, filledText, maybe } from '~/lib/data/fields';
import { isAppPath } from '~/lib/text';

const target = v.object({ session: maybe(filledText), route: maybe(v.pipe(v.string(), v.check(isAppPath))) });
const tapped = field('notification', field('extra', target));

/** Calls the listener with the target of a tapped notification or bubble. Returns an unsubscribe function. */
export function onNotificationOpen(
  onSession: (session: string) => void,
  onRoute: (route: string) => void = () => {},
): () => void {
  const stops = [
    listen('LocalNotifications', 'localNotificationActionPerformed', tapped, ({ session, route }) => {
      // With both present, the session wins here.
      if (session) onSession(session);
      else if (route) onRoute(route);
    }),
    listen('BackgroundNotify', 'open', target, ({ session, route }) => {
      // Here the route wins, so a session sent along with '/new?listen=1' opens that route.
      if (route) onRoute(route);
      else if (session) onSession(session);
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
