import type { Id } from '~/lib/data/fields';
import type { HandsFreeNotice } from '~/speech/handsFree/state';
import type { Choice, Offered } from '~/speech/heard/offered';

/** How the agent's turn stands when a wait begins; "idle" when no reply is expected at all. */
export type TurnAtStart = 'running' | 'done' | 'unknown' | 'idle';

/** Words as the recogniser heard them, and how many voice checks this message has had. */
export interface HeardWords {
  words: string;
  /** What was open when the user began to speak. */
  offered: Offered;
  confidence?: number;
  attempt: number;
}

/** A message in the box. */
export interface Message {
  words: string;
  offered: Offered;
  /** As it was before the last phrase. */
  earlier?: HeardDraft;
  /** "Buy milk, send it" goes at once. Half a sentence waits until the user goes on or sends it. Others count down. */
  sends?: 'now' | 'whenTold';
}

/** A did-you-mean question (with `gist`) or a tidy offer (with `tidy`) about some words. */
export interface Confirmation {
  words: string;
  offered: Offered;
  gist?: string;
  tidy?: string;
  /** What the server reads aloud; empty when it does not. */
  prompt: string;
  attempt: number;
}

/** A question of a set. */
export interface AnsweredPart {
  key: Id;
  part: number;
}

/** The words gathered in the box, and what they will be sent as when they are not a message. */
export interface HeardDraft extends Message {
  choice: Choice | null;
  /** The question that shows them as the user's own answer. */
  own?: AnsweredPart;
}

/** Where the loop goes next. Every step ends by returning one. */
export type Next =
  | { to: 'begin' }
  | { to: 'listen'; afterSpeech?: boolean; interlude?: boolean }
  | ({ to: 'check' } & HeardWords)
  | ({ to: 'confirm' } & Confirmation)
  | ({ to: 'countdown' } & Message)
  /** The words stay in the box until the user sends them. */
  | { to: 'hold' }
  /** Without a draft, what the box holds. */
  | { to: 'send'; draft?: HeardDraft }
  /** `answered`: the question whose answer has just been given. */
  | { to: 'wait'; turn: TurnAtStart; answered?: AnsweredPart }
  | { to: 'interrupt'; silence(): Promise<unknown> }
  | { to: 'end'; notice: HandsFreeNotice | ''; error?: string };
