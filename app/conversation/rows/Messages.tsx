import { type ComponentType, createContext, type ReactElement, useContext, useState } from 'react';
import { convertMessage, type ViewMessage } from '~/conversation/timeline/convertMessage';
import {
  type MessageItem,
  type OptimisticItem,
  type TimelineItem,
  timelineKey,
} from '~/conversation/timeline/timeline';
import { classNames } from '~/lib/dom/classNames';
import { isSafari } from '~/lib/dom/isSafari';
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
  const message = convertMessage(item);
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

/** These hold all that a thread first paints. If the browser could skip them, it would lay them out twice. */
const newestGroups = 3;

/** The rows of a thread. Only an item that changed is rendered again. */
export function Messages({ items, rows }: { items: TimelineItem[]; rows: MessageRows }) {
  const [rowGroups] = useState(() => new RowGroups());
  const groups = [...rowGroups.sort(items)];
  // In Safari, the text would leap as skipped rows come near.
  const skippable = isSafari() ? 0 : groups.length - newestGroups;
  return groups.map(([group, members], at) => (
    <div
      key={group}
      className={classNames('msg-group', at < skippable && 'skippable')}
      style={{ containIntrinsicBlockSize: `auto ${members.length * 8}rem` }}
    >
      {members.map((item) => rowElement(item, rows))}
    </div>
  ));
}
