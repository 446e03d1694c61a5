import * as v from 'valibot';
import type { Bridge } from '~/core/api/people/bridges';
import { installedPackages } from '~/core/phone/companion/accounts';
import { validItems } from '~/lib/data/fields';
import { highestFirst, mergeUnique } from '~/lib/data/lists';
import { storedStore } from '~/lib/store';

interface ChatApp {
  id: string;
  name: string;
  /** Its Android packages. */
  packages: string[];
  /** The ids under which bridges carry its chats. */
  nets: string[];
}

const app = (id: string, name: string, packages: string[], nets = [id]): ChatApp => ({ id, name, packages, nets });

const chatApps = [
  app('whatsapp', 'WhatsApp', ['com.whatsapp', 'com.whatsapp.w4b']),
  app(
    'messenger',
    'Messenger',
    ['com.facebook.orca', 'com.facebook.katana'],
    ['meta', 'facebook', 'facebookgo', 'messenger'],
  ),
  app('instagram', 'Instagram', ['com.instagram.android'], ['instagram', 'instagramgo']),
  app('telegram', 'Telegram', ['org.telegram.messenger', 'org.telegram.messenger.web', 'org.thunderdog.challegram']),
  app('signal', 'Signal', ['org.thoughtcrime.securesms']),
  app('gmessages', 'Google Messages', ['com.google.android.apps.messaging']),
  app('discord', 'Discord', ['com.discord']),
  app('slack', 'Slack', ['com.Slack']),
  app('teams', 'Microsoft Teams', ['com.microsoft.teams'], ['teams', 'msteams']),
  app('linkedin', 'LinkedIn', ['com.linkedin.android']),
  app('twitter', 'X', ['com.twitter.android'], ['twitter', 'x']),
  app('bluesky', 'Bluesky', ['xyz.blueskyweb.app']),
  app('googlechat', 'Google Chat', ['com.google.android.apps.dynamite']),
  app('gvoice', 'Google Voice', ['com.google.android.apps.googlevoice']),
];

/** The known chat apps that are on this phone; none in a browser. */
export async function installedChatApps(): Promise<ChatApp[]> {
  const installed = await installedPackages(chatApps.flatMap(({ packages }) => packages));
  return chatApps.filter(({ packages }) => packages.some((name) => installed.includes(name)));
}

/** The ids of the apps for which the user said "Not now". */
export const dismissedSuggestions = storedStore('mivora.chat.providerSuggestionsDismissed', validItems(v.string()), []);

export const dismissSuggestion = (id: string) => dismissedSuggestions.set((ids) => mergeUnique(ids, [id]));

/** An app to sign in to: through a bridge of the server if there is one, or else through a network of the phone. */
interface Suggestion {
  app: ChatApp;
  bridge?: Bridge;
  phoneNetwork?: string;
}

/** The apps whose chats could be bridged and are not yet. Signal comes last, because it needs a second screen. */
export function suggestBridges(
  apps: ChatApp[],
  bridges: Bridge[],
  phone?: { runs: string[]; signedIn: string[] } | null,
): Suggestion[] {
  const suggestions = apps.flatMap((app): Suggestion[] => {
    const carries = (network: string) => app.nets.includes(network);
    const onServer = bridges.filter(({ network }) => carries(network));
    if (onServer.some(({ logins }) => logins.length > 0) || phone?.signedIn.some(carries)) return [];
    const bridge = onServer.find(({ reachable, flows }) => reachable && flows.length > 0);
    if (bridge) return [{ app, bridge }];
    const phoneNetwork = phone?.runs.find(carries);
    return phoneNetwork ? [{ app, phoneNetwork }] : [];
  });
  return highestFirst(suggestions, ({ app }) => Number(app.id !== 'signal'));
}
