import { type ComponentType, type CSSProperties, createContext, type ReactElement, useContext, useState } from 'react';
import { MessageConverter, type ViewMessage } from '~/conversation/timeline/MessageConverter';
import {
  type MessageItem,
  type OptimisticItem,
  type TimelineItem,
  timelineKey,
} from '~/conversation/timeline/timeline';
import { RowGroups } from './RowGroups';

const CurrentMessage = createContext<ViewMessage | null>(null);

/** The message whose row is being rendered. */
export function useMessage(): ViewMessage {
  const message = useContext(CurrentMessage);
  if (!message) throw new Error('This belongs inside a message row.');
  return message;
}

/** An item of any kind. What its kind doesn't have is undefined. */
type AnyItem = Pick<TimelineItem, 'session'> & Partial<Omit<MessageItem, 'kind'> & Omit<OptimisticItem, 'kind'>>;

/** What the timeline knows of the row that is being rendered. */
export const useRowItem = (): AnyItem => useMessage().item;

type MessageRows = Record<ViewMessage['role'], ComponentType>;

interface ItemRowProps {
  item: TimelineItem;
  rows: MessageRows;
}

function ItemRow({ item, rows }: ItemRowProps) {
  const message = MessageConverter(item);
  const Row = rows[message.role];
  return (
    <CurrentMessage value={message}>
      <Row />
    </CurrentMessage>
  );
}

const elements = new WeakMap<TimelineItem, ReactElement<ItemRowProps>>();

/** React skips an element that it has seen before. With thousands of rows, that is what keeps a streamed word cheap. */
function rowElement(item: TimelineItem, rows: MessageRows): ReactElement {
  const known = elements.get(item);
  if (known?.props.rows === rows) return known;
  const element = <ItemRow key={timelineKey(item)} item={item} rows={rows} />;
  elements.set(item, element);
  return element;
}

/** The rows of a thread. Only an item that changed is rendered again. */
export function Messages({ items, rows }: { items: TimelineItem[]; rows: MessageRows }) {
  const [groups] = useState(() => new RowGroups());
  return [...groups.sort(items)].map(([group, members]) => (
    <div key={group} className="msg-group" style={{ '--rows': members.length } as CSSProperties}>
      {members.map((item) => rowElement(item, rows))}
    </div>
  ));
}
