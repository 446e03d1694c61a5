import { type ComponentType, createContext, memo, type ReactNode, useContext } from 'react';
import type { ViewMessage } from './viewMessage';

const CurrentMessage = createContext<ViewMessage | null>(null);

/** The message whose row is being drawn. */
export function useMessage<Custom = unknown>(): ViewMessage<Custom> {
  const message = useContext(CurrentMessage);
  if (!message) throw new Error('This belongs inside a message row.');
  return message as ViewMessage<Custom>;
}

type MessageRows = Record<ViewMessage['role'], ComponentType>;

interface MessagesProps<Item> {
  items: Item[];
  keyOf: (item: Item) => string;
  /** Must answer the same message for the same item. */
  convert: (item: Item) => ViewMessage;
  rows: MessageRows;
}

interface RowProps<Item> extends Pick<MessagesProps<Item>, 'convert' | 'rows'> {
  item: Item;
}

function MessageRow<Item>({ item, convert, rows }: RowProps<Item>): ReactNode {
  const message = convert(item);
  const Row = rows[message.role];
  return (
    <CurrentMessage.Provider value={message}>
      <Row />
    </CurrentMessage.Provider>
  );
}

// With thousands of rows, skipping the unchanged ones here is what keeps a streamed word cheap.
const Row = memo(MessageRow) as typeof MessageRow;

/** The rows of a thread. Only an item that changed is drawn again. */
export const Messages = <Item,>({ items, keyOf, convert, rows }: MessagesProps<Item>) =>
  items.map((item) => <Row key={keyOf(item)} item={item} convert={convert} rows={rows} />);
