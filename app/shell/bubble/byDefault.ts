import * as v from 'valibot';
import { bubbleShape } from '~/core/native/notify/backgroundNotify';
import { type StoredCodec, storedStore, useStore } from '~/lib/store';

const choice = v.picklist(['off', 'all', 'people']);
type BubbleChoice = v.InferOutput<typeof choice>;

const words: Record<BubbleChoice, string> = { off: '', all: '1', people: 'people' };
const form: StoredCodec<BubbleChoice> = {
  read: (text) => (text === words.all ? 'all' : text),
  write: (mode) => words[mode],
};
const stored = storedStore('mivora.bubble.byDefault', choice, 'off', form);

/** Which chats open as bubbles when the user taps them. */
export const bubbleByDefault = stored.get;
export const useBubbleByDefault = () => useStore(stored);
export const setBubbleByDefault = (mode: BubbleChoice) => stored.set(mode);

/** Whether a chat opens as a bubble; never where the phone shows bubbles only for its own conversations. */
export function opensInBubbleByDefault(isPerson: boolean): boolean {
  const shape = bubbleShape();
  if (shape === 'conv' || shape === 'off') return false;
  return bubbleByDefault() === 'all' || (bubbleByDefault() === 'people' && isPerson);
}
