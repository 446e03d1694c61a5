import { createContext, useContext } from 'react';
import type { Approval } from '~/core/thread/messageTypes';

/** The message that the next words answer, edit, or branch a new chat from. */
export interface ReplyTarget {
  id: string;
  text: string;
  /** Who wrote it. */
  name?: string;
  /** The text is a part of the message that the user selected. */
  part?: boolean;
  branch?: 'history' | 'quote' | 'before';
  /** The agent of the branched chat, where it is another one. */
  agent?: string;
  edit?: boolean;
}

/** One question's answer: the numbers of the chosen options, and the user's own words. */
export interface QuestionAnswer {
  question_index: number;
  selected: number[];
  other_text?: string;
}

/** How an answer went: an empty error is success; the error belongs to the question with that key. */
export interface AnswerResult {
  error: string;
  key: string;
}

/** A message of the thread by its id, or a send that no message echoes yet. */
export interface OwnMessage {
  text: string;
  id?: string;
  sendId?: string;
}

/** An empty text for success, else what to tell the user where the action was started. */
type Outcome = Promise<string>;

/**
 * What the rows and cards of a conversation can set in motion. An operation that is absent is not offered here, and its
 * keys do not show.
 */
export interface AnswerOperations {
  session?: string;
  /** A permission is answered by an option's number, a question by a list of answers. */
  answer(approval: Approval, choice: number | QuestionAnswer[]): Promise<AnswerResult>;
  /** Closes a question unanswered; `typeInstead` leads to the composer afterwards. */
  decline?(approval: Approval, message: string, typeInstead: boolean): Promise<AnswerResult>;

  retry?(send: string): void;
  discard?(send: string): void;
  sendNow?(): void;
  releaseHeld?(): void;
  runNowHeld?(): void;

  /** Stops the agent; `stopOn` names the message that carries the key for it. */
  stop?(): void;
  stopOn?: string;

  replyingTo?: ReplyTarget | null;
  setReplyingTo?(target: ReplyTarget | null): void;
  /** Puts a text into the composer. */
  fill?(text: string): void;
  /** Says above the composer that a message was taken back. */
  markTakenBack?(): void;
  goTo?(id: string): void;

  retract?(message: OwnMessage): Outcome;
  /** Takes back what was just sent, by its words. */
  undo?(text: string): Outcome;
  move?(message: OwnMessage, to: string): Outcome;
  forward?(message: { id: string; text: string }, sessions: string[]): Outcome;
  /** Takes a message away for everyone, in a chat with people. */
  unsend?(id: string): Outcome;
  canBranch?: boolean;
  canEditOwn?: boolean;
  ownAgent?: string;

  react?(message: { id: string; text: string; role: string }, key: string): Outcome;
  /** The message whose reactions are being chosen. */
  reactingOn?: string | null;
  setReactingOn?(id: string | null): void;
  /** The user's own reactions by message, shown before the server has them. */
  myReactions?: Readonly<Record<string, string>>;
}

const notWired: AnswerOperations = {
  answer: async (approval) => ({ error: 'not wired', key: approval.key }),
};

export const AnswerContext = createContext<AnswerOperations>(notWired);

export const useAnswerContext = () => useContext(AnswerContext);
