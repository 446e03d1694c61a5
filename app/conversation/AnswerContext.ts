import { createContext, useContext } from 'react';
import type { ReplyTarget } from '~/core/sessions/drafts/drafts';
import type { AnswerResult, QuestionAnswer } from '~/core/thread/answers';
import type { Approval } from '~/core/thread/messageTypes';

/** A message of the user: by its id, or by the id of its send while the thread has not echoed it. */
export interface OwnMessage {
  text: string;
  id?: string;
  sendId?: string;
}

/** A message that is reacted to. */
export interface MessageRef {
  id: string;
  text: string;
  role: 'user' | 'assistant';
}

/** Empty on success, otherwise the error to show where the action was started. */
type Outcome = Promise<string>;

/**
 * The operations that a conversation's rows and cards can call. The keys of an absent operation do not show.
 */
export interface AnswerOperations {
  session?: string;
  /** A permission is answered by an option's number, a question by a list of answers. */
  answer(approval: Approval, choice: number | QuestionAnswer[]): Promise<AnswerResult>;
  /** Closes a question unanswered; `typeInstead` focuses the composer afterwards. */
  decline?(approval: Approval, message: string, typeInstead: boolean): Promise<AnswerResult>;

  retry?(send: string): void;
  discard?(send: string): void;
  sendNow?(): void;
  releaseHeld?(): void;
  runNowHeld?(): void;

  /** Stops the agent; `stopOn` is the id of the message that shows the stop key. */
  stop?(): void;
  stopOn?: string;

  setReplyingTo?(target: ReplyTarget | null): void;
  /** Puts a text into the composer. */
  fill?(text: string): void;
  /** Shows the taken-back strip above the composer. */
  markTakenBack?(): void;
  goTo?(id: string): void;

  retract?(message: OwnMessage): Outcome;
  /** Takes back what was just sent, found by its text. */
  undo?(text: string): Outcome;
  move?(message: OwnMessage, to: string): Outcome;
  forward?(message: { id: string; text: string }, sessions: string[]): Outcome;
  /** Deletes a message for everyone, in a chat with people. */
  unsend?(id: string): Outcome;
  canBranch?: boolean;
  canEditOwn?: boolean;
  ownAgent?: string;

  react?(message: MessageRef, key: string): Outcome;
  /** Opens the reaction sheet of a message; null closes it. */
  setReactingOn?(id: string | null): void;
}

/** For a screen that offers no operations. */
export const notWired: AnswerOperations = {
  answer: async (approval) => ({ error: 'not wired', key: approval.key }),
};

export const AnswerContext = createContext<AnswerOperations>(notWired);

export const useAnswerContext = () => useContext(AnswerContext);
