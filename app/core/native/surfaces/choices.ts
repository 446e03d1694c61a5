import * as v from 'valibot';
import { listen, mirror, registerNativePlugin } from '~/core/native/bridge';

interface ChoicePlugin {
  choices(choices: { items: string[] }): Promise<unknown>;
}

const plugin = registerNativePlugin<ChoicePlugin>('Screen');
const mirrorChoices = mirror((items: string[]) => plugin.choices({ items }));

let shownFor: unknown;

/**
 * Shows tappable answers in the shell. The owner identifies the screen, so that a screen only clears its own choices.
 */
export function setNativeChoices(items: string[], owner: unknown): void {
  if (!items.length && owner !== shownFor) return;
  shownFor = items.length ? owner : undefined;
  mirrorChoices(items);
}

const tap = v.object({ index: v.number(), text: v.string() });

export const onChoiceTap = (listener: (index: number, text: string) => void) =>
  listen('Screen', 'choiceTap', tap, (tapped) => listener(tapped.index, tapped.text));
