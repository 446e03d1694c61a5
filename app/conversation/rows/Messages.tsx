import { type ComponentType, createContext, type ReactElement, type ReactNode, useContext } from 'react';
import type { MessageItem, OptimisticItem, TimelineItem } from '~/conversation/timeline/timeline';
import type { Approval, AskedQuestion, MediaPart } from '~/core/thread/messageTypes';

/** An item of any kind. What its kind doesn't have is undefined. */
type AnyItem = Pick<TimelineItem, 'session'> & Partial<Omit<MessageItem, 'kind'> & Omit<OptimisticItem, 'kind'>>;

/** What the timeline knows of the row that is being rendered. */
export const useRowItem = (): AnyItem => useMessage<TimelineItem>().item;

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

const CurrentMessage = createContext<ViewMessage | null>(null);

/** The message whose row is being rendered. */
export function useMessage<Item = unknown>(): ViewMessage<Item> {
  const message = useContext(CurrentMessage);
  if (!message) throw new Error('This belongs inside a message row.');
  return message as ViewMessage<Item>;
}

type MessageRows = Record<ViewMessage['role'], ComponentType>;

interface MessagesProps<Item> {
  items: Item[];
  keyOf: (item: Item) => string;
  /** Must return the same message for the same item. */
  convert: (item: Item) => ViewMessage;
  rows: MessageRows;
}

interface RowProps<Item> extends Pick<MessagesProps<Item>, 'convert' | 'rows'> {
  item: Item;
}

function ItemRow<Item>({ item, convert, rows }: RowProps<Item>): ReactNode {
  const message = convert(item);
  const Row = rows[message.role];
  return (
    <CurrentMessage value={message}>
      <Row />
    </CurrentMessage>
  );
}

const elements = new WeakMap<object, ReactElement<{ convert: unknown; rows: MessageRows }>>();

/** React skips an element that it has seen before. With thousands of rows, that is what keeps a streamed word cheap. */
function rowElement<Item extends object>(item: Item, { keyOf, convert, rows }: MessagesProps<Item>): ReactElement {
  const known = elements.get(item);
  if (known?.props.convert === convert && known.props.rows === rows) return known;
  const element = <ItemRow key={keyOf(item)} item={item} convert={convert} rows={rows} />;
  elements.set(item, element);
  return element;
}

/** The rows of a thread. Only an item that changed is rendered again. */
export const Messages = <Item extends object>(props: MessagesProps<Item>) =>
  props.items.map((item) => rowElement(item, props));
