import type { HandsFreeNotice } from '~/speech/handsFree/state';
import type { AnswerPick } from './answerPick';

/** How the agent's turn stands when a wait begins; "idle" when no reply is expected at all. */
export type TurnAtStart = 'running' | 'done' | 'unknown' | 'idle';

/** Words as the recogniser heard them, and how many voice checks this message has had. */
export interface HeardWords {
  words: string;
  confidence?: number;
  attempt: number;
}

/** A did-you-mean question (with `gist`) or a tidy offer (with `tidy`) about some words. */
export interface Confirmation {
  words: string;
  gist?: string;
  tidy?: string;
  /** What the server reads aloud; empty when it does not. */
  prompt: string;
  attempt: number;
}

/** The words gathered in the box, and what they will be sent as when they are not a message. */
export interface Draft {
  words: string;
  pick: AnswerPick | null;
  /** The question that shows them as the user's own answer. */
  own?: { key: string; part: number };
}

/** Where the loop goes next. Every step ends by returning one. */
export type Next =
  | { to: 'begin' }
  | { to: 'listen'; afterSpeech?: boolean; interlude?: boolean }
  | ({ to: 'check' } & HeardWords)
  | ({ to: 'confirm' } & Confirmation)
  | { to: 'countdown'; words: string; earlier?: Draft }
  /** The words stay in the box until the user sends them. */
  | { to: 'hold' }
  | { to: 'send'; draft?: Draft }
  | { to: 'wait'; turn: TurnAtStart }
  | { to: 'interrupt'; silence(): Promise<unknown> }
  | { to: 'end'; notice: HandsFreeNotice | ''; error?: string };

/**
 * The life of one step of the loop. Only one is current. Once it is over, its timers and subscriptions are gone and
 * nothing that it awaits resumes it, so its code needs no check for having been overtaken.
 */
export class Step {
  over = false;
  private readonly cleanUps = new Set<() => void>();

  /** Awaits a promise, unless the step is over first: then it never settles. */
  until<T>(promise: Promise<T>): Promise<T> {
    return new Promise((resolve, reject) => {
      promise.then(
        (value) => this.over || resolve(value),
        (error) => this.over || reject(error),
      );
    });
  }

  /** Runs a clean-up when the step is over. Returns a function that takes it back. */
  onEnd(cleanUp: () => void): () => void {
    if (this.over) cleanUp();
    else this.cleanUps.add(cleanUp);
    return () => this.cleanUps.delete(cleanUp);
  }

  end(): void {
    this.over = true;
    for (const cleanUp of this.cleanUps) cleanUp();
    this.cleanUps.clear();
  }
}
