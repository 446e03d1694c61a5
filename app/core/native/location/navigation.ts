import * as v from 'valibot';
import { fireAndForget, listen, registerNativePlugin, succeeds } from '~/core/native/bridge';
import { pageRecord } from '~/core/native/pageHooks';

/** The next turn, shown by the shell over other apps. `stop` labels the button that ends navigation. */
export interface NavCard {
  title: string;
  text: string;
  sub: string;
  stop: string;
}

interface NavigationPlugin {
  navShow(card: NavCard): Promise<unknown>;
  navClear(): Promise<unknown>;
  say(request: { text: string }): Promise<unknown>;
}

const plugin = registerNativePlugin<NavigationPlugin>('PhoneLocation');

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
