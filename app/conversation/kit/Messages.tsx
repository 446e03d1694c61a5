import { type ComponentType, createContext, type ReactElement, type ReactNode, useContext } from 'react';
import type { ViewMessage } from './viewMessage';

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
    <CurrentMessage.Provider value={message}>
      <Row />
    </CurrentMessage.Provider>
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
