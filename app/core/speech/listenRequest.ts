import * as v from 'valibot';
import { readTab, writeTab } from '~/lib/storage';

/** A request to start listening, on its way to the composer that acts on it. */
export const listenRequest = v.object({
  /** `assist`: one dictation, whose words may be meant for another chat. `dictate`: a tap on the mic key. */
  kind: v.picklist(['assist', 'handsFree', 'dictate']),
  /** When it was made, in ms. */
  at: v.number(),
  /** The user is not looking at the screen. */
  eyesFree: v.optional(v.boolean()),
  /** A message has just been sent there, and its reply comes first. */
  awaitsReply: v.optional(v.boolean()),
});

export type ListenRequest = v.InferOutput<typeof listenRequest>;

const freshMs = 15_000;

/** The user goes back past no more than these. */
const mostTaken = 50;

/** Whether this tab sees what was made at this time for the first time, also across a reload. */
export function takeOnce(key: string, at: number): boolean {
  const taken = readTab(key).split(' ');
  const stamp = String(at);
  if (taken.includes(stamp)) return false;
  writeTab(key, [...taken, stamp].slice(-mostTaken).join(' '));
  return true;
}

/** Whether to act on a request of this kind: only while it is fresh, and once. */
export const takeListenRequest = (request: ListenRequest | undefined, kind: ListenRequest['kind']): boolean =>
  request?.kind === kind && Date.now() - request.at <= freshMs && takeOnce(`mivora.${kind}Taken`, request.at);
