import * as v from 'valibot';
import { callParsed, changeParsed, fireAndForget, listen, registerNativePlugin, succeeds } from '~/core/device/bridge';
import { field, flag, list, maybe, text } from '~/lib/data/fields';
import { pageRecord } from './pageHooks';

const status = v.object({
  ask: flag,
  share: flag,
  rough: flag,
  /** These two are absent where the phone does not offer them. */
  keep: maybe(v.boolean()),
  alerts: maybe(v.boolean()),
  /** What the user has refused, such as "background" or "precise". */
  refused: maybe(v.string()),
  /** Location is on in the phone. */
  locationOn: flag,
  /** The app may read it all the time. */
  background: flag,
  /** Sharing opens the phone's page for that permission. */
  backgroundStep: flag,
  /** The shell was built for its user alone. */
  personal: flag,
  country: text,
  camerasAnyway: flag,
});

/** The phone's location permissions and sharing state. */
export type PhoneLocationStatus = v.InferOutput<typeof status>;

/** The next turn, shown by the shell over other apps. `stop` labels the button that ends navigation. */
export interface NavCard {
  title: string;
  text: string;
  sub: string;
  stop: string;
}

type Switch = (request: { enabled: boolean }) => Promise<unknown>;

interface LocationPlugin {
  status(): Promise<unknown>;
  sendNow(): Promise<unknown>;
  fetchSites(): Promise<unknown>;
  removeFetchSite(request: { host: string }): Promise<unknown>;
  setAsk: Switch;
  setShare: Switch;
  setKeep: Switch;
  setAlerts: Switch;
  setRough: Switch;
  setCamerasAnyway: Switch;
  navShow(card: NavCard): Promise<unknown>;
  navClear(): Promise<unknown>;
  say(request: { text: string }): Promise<unknown>;
}

const plugin = registerNativePlugin<LocationPlugin>('PhoneLocation');

export const phoneLocationStatus = () => callParsed(null, status, () => plugin.status());

/** Sends the phone's location to the server now; false on failure. */
export const sendLocationNow = () => callParsed(false, field('sent', flag), () => plugin.sendNow());

const sites = field('sites', list(v.string()));

/** The sites that the phone reads for the server, over its own connection. */
export const locationFetchSites = () => callParsed([], sites, () => plugin.fetchSites());
/** Returns the sites that are left. */
export const removeLocationFetchSite = (host: string) => changeParsed(sites, () => plugin.removeFetchSite({ host }));

const setters = {
  ask: 'setAsk',
  share: 'setShare',
  keep: 'setKeep',
  alerts: 'setAlerts',
  rough: 'setRough',
} as const;

export const setPhoneLocationOption = (kind: keyof typeof setters, enabled: boolean) =>
  changeParsed(status, () => plugin[setters[kind]]({ enabled }));

/** Shows speed cameras also where the country does not allow it. */
export const setCamerasAnyway = (enabled: boolean) =>
  callParsed(null, status, () => plugin.setCamerasAnyway({ enabled }));

export function setNavCard(card: NavCard | null): void {
  pageRecord.__navCard = card;
  fireAndForget(() => (card ? plugin.navShow(card) : plugin.navClear()));
}

export const onNavStop = (listener: () => void) => listen('PhoneLocation', 'navStop', v.unknown(), () => listener());

function sayInPage(text: string, language: string): void {
  const words = new SpeechSynthesisUtterance(text);
  words.lang = language;
  speechSynthesis.speak(words);
}

/** Says a direction aloud: by the phone, which speaks over what else plays, or by the page's own voice. */
export async function sayNavigation(text: string, language: string): Promise<void> {
  if (!text) return;
  pageRecord.__said = [...(pageRecord.__said ?? []), text];
  const said = await succeeds(() => plugin.say({ text }));
  if (!said && 'speechSynthesis' in globalThis) sayInPage(text, language);
}
