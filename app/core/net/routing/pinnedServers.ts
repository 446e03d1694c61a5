import * as v from 'valibot';
import { isOtherServerInUse } from '~/core/pairing/pairings';
import { withoutSlash } from '~/core/pairing/serverBase';
import { storedStore, textCodec } from '~/lib/store';
import { isUnder } from './serviceRoute';
import { moveStoredViews } from './storedViews';

/** Some screens show a server other than the current one; their requests without a thread go there. */
const pins = { doc: '', newChat: '', speech: '' };
let docPath = '';
let settingsOpen = false;

/** As it was chosen; `settingsServer` says whether it still counts. */
export const chosenSettingsServer = storedStore('mivora.chat.settingsServer', v.string(), '', textCodec);

const ifInUse = (base: string | null | undefined) => (base && isOtherServerInUse(base) ? withoutSlash(base) : '');

/** The document reader shows a document of this server. */
export function setDocServer(path: string, base: string | null): void {
  docPath = path;
  pins.doc = ifInUse(base);
}

/** The new-conversation screen starts one on this server. */
export function setNewChatServer(base: string | null): void {
  pins.newChat = ifInUse(base);
}

/** This server's speech plays on the phone. */
export function setSpeechServer(base: string | null): void {
  pins.speech = ifInUse(base);
}

export const speechServer = () => ifInUse(pins.speech) || null;

/** Whether a settings page is on screen. */
export function setSettingsRouting(open: boolean): void {
  settingsOpen = open;
}

/** The server whose settings the settings pages show, null for the current one. */
export const settingsServer = () => ifInUse(chosenSettingsServer.get()) || null;
export const setSettingsServer = (base: string | null) => chosenSettingsServer.set(ifInUse(base));

const newChatRoots = ['/ask', '/harnesses', '/presets', '/projects/roots', '/personas/scope'];
// The recent replies are replayed by their ids, so they must come from the server that takes the commands.
const speechRoots = ['/speech/now', '/speech/ctl', '/speech/sentences', '/speech/say', '/speech/recent'];
const settingsRoots = [
  '/speech/default',
  '/speech/thinking',
  '/speech/balance',
  '/speech/clip',
  '/settings/language',
  '/org/setup',
  '/harnesses',
  '/presets',
  '/projects/roots',
  '/personas/scope',
  '/bridges',
  '/contacts/google',
  '/contacts/import',
  '/devices',
  '/settings/people',
  '/pair/pending',
  '/pair/approve',
  '/pair/deny',
  '/me/account',
  '/shell',
  '/setup',
];

const isUnderAny = (path: string, roots: string[]) => roots.some((root) => isUnder(path, root));

const asksForNewChat = (path: string) =>
  isUnderAny(path, newChatRoots) || /^\/session\/settings(\?|$)/.test(path) || path.startsWith('/commands?cwd=');

/** The server that a screen has chosen for a path without a thread; `named` is the document that the request names. */
export function pinnedServer(path: string, named: string): string | null {
  if (pins.doc && path.startsWith('/doc/') && named === docPath) return pins.doc;
  if (pins.newChat && asksForNewChat(path)) return pins.newChat;
  const settings = settingsOpen && isUnderAny(path, settingsRoots) ? settingsServer() : null;
  return settings ?? (isUnderAny(path, speechRoots) ? speechServer() : null);
}

/** Updates pins after a server has moved, including the lists' stored views. */
export function movePinnedServers(oldBase: string, newBase: string): void {
  for (const pin of ['doc', 'newChat', 'speech'] as const) if (pins[pin] === oldBase) pins[pin] = newBase;
  if (chosenSettingsServer.get() === oldBase) chosenSettingsServer.set(newBase);
  moveStoredViews(oldBase, newBase);
}
