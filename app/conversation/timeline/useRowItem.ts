import { useMessage } from '~/conversation/kit/Messages';
import type { MessageItem, OptimisticItem, TimelineItem } from './timeline';

/** An item of any kind. What its kind doesn't have is undefined. */
type AnyItem = Pick<TimelineItem, 'session'> & Partial<Omit<MessageItem, 'kind'> & Omit<OptimisticItem, 'kind'>>;

/** What the timeline knows of the row that is being rendered. */
export const useRowItem = (): AnyItem => useMessage<TimelineItem>().item;
