import type { Approval, AskedQuestion, MediaPart } from '~/core/thread/messageTypes';

/** One part of a message's content. */
export type ContentPart =
  | { type: 'text'; text: string }
  | { type: 'reasoning'; text: string; summary?: string }
  | ToolCallPart
  | { type: 'image'; image: string }
  | { type: 'data-media'; data: MediaPart }
  | { type: 'data-files'; data: { paths: string[] } }
  | { type: 'data-picture'; data: { src: string } };

/** What a tool call shows: the first three fields for a step of work, the others for a question or a permission. */
interface ToolArgs {
  title?: string;
  summary?: string;
  status?: string;
  questions?: AskedQuestion[];
  /** Given while the question or permission is open and answered in this place. */
  approval?: Approval | null;
  /** The question is open, and answered below the conversation. */
  pending?: boolean;
  /** The answer as the server keeps it. */
  answerText?: string;
}

export interface ToolCallPart {
  type: 'tool-call';
  toolCallId: string;
  toolName: string;
  args: ToolArgs;
  /** Absent while the call runs. */
  result?: string;
  isError?: boolean;
}

/** One row of a thread, ready to be rendered. */
export interface ViewMessage<Item = unknown> {
  id: string;
  role: 'user' | 'assistant';
  createdAt?: Date;
  content: ContentPart[];
  status?: 'running' | 'complete' | 'asking';
  /** The text that is read aloud: the run of text that ends the message. */
  liveText?: string;
  /** What the row was made of. */
  item: Item;
}

/** Parts that are rendered together: those of one group with a key, or a single part without one. */
export interface PartGroup {
  groupKey?: string;
  indices: number[];
}
