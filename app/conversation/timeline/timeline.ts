import type { Approval, ServerMessage } from '~/core/model/messageTypes';
import { isUnderWay, type PendingSend } from '~/core/sessions/sends/sends';
import type { SentenceTimeline } from '~/core/thread/spoken/sentenceTimeline';

export interface MessageItem {
  kind: 'message';
  session: string;
  message: ServerMessage;
  /** It is from a chat with people. */
  inRoom?: boolean;
  /** The reading position, while this message is read aloud. */
  live: SentenceTimeline | null;
  retracted?: boolean;
  /** The index of the part that asks the open question. */
  askPart?: number;
  readBy?: string[];
  /** The loaded message that this one answers, if only its id came with the answer. */
  quoted?: ServerMessage;
  /** The user's newest message. */
  mine?: boolean;
  /** The agent has ended while it was working on this message. */
  died?: boolean;
  /** The message before is by the same person. */
  runOn?: boolean;
  /** It is the first of a run, in a chat where several others write. */
  named?: boolean;
}

export interface OptimisticItem {
  kind: 'optimistic';
  session: string;
  send: PendingSend;
  inRoom?: boolean;
  retracted?: boolean;
  mine?: boolean;
}

/** One row of a conversation. */
export type TimelineItem = MessageItem | OptimisticItem;

export interface TimelineBuildInput {
  session: string;
  /** It is a chat with people. */
  inRoom?: boolean;
  messages: ServerMessage[];
  approval: Approval | null;
  live: SentenceTimeline | null;
  liveId: string | null;
  optimistic: PendingSend[];
  retracted?: ReadonlySet<string>;
  /** Whether the agent runs; null while that is not known. */
  sessionLive?: boolean | null;
}

/** The message part that asks an open question. Permissions are asked by no part. */
function findRunningAsk(messages: ServerMessage[], approval: Approval) {
  if (approval.kind !== 'question') return null;
  let candidate: { message: number; part: number } | null = null;
  for (const [message, { parts }] of messages.entries()) {
    for (const [part, ask] of parts.entries()) {
      if (ask.type !== 'ask' || ask.status !== 'running') continue;
      if (!approval.tool_use_id || !ask.tool_use_id) candidate = { message, part };
      else if (approval.tool_use_id === ask.tool_use_id) return { message, part };
    }
  }
  return candidate;
}

/** The marks of a message row, apart from the message itself. */
type Marks = Omit<MessageItem, 'kind' | 'session' | 'message' | 'inRoom' | 'runOn'>;

const markNames = ['live', 'retracted', 'askPart', 'readBy', 'quoted', 'mine', 'died'] as const;

function findQuoted(messages: ServerMessage[], { reply_to }: ServerMessage): ServerMessage | undefined {
  return reply_to?.id && !reply_to.text ? messages.find(({ id }) => id === reply_to.id) : undefined;
}

/** A message that has failed stays above what the user has written since, and below what they wrote before. */
const isWrittenAfter = (item: TimelineItem, at = Number.POSITIVE_INFINITY) =>
  item.kind === 'message' && item.message.role === 'user' && !item.message.peer && item.message.at > at;

const newestReadBy = (messages: ServerMessage[]) =>
  messages.findLast(({ role, read_by }) => role === 'user' && read_by?.length);

const isOwn = ({ role, peer }: ServerMessage) => role === 'user' && !peer;

/**
 * The user's newest message or send. One that failed or was taken back does not count. Nor do those before the latter, if
 * they have their reply.
 */
function newestOwn(
  { messages, optimistic, retracted }: TimelineBuildInput,
  lastReply: number,
): ServerMessage | PendingSend | undefined {
  const sent = optimistic.findLast(isUnderWay);
  if (sent) return sent;
  const newest = messages.findLastIndex(isOwn);
  const at = messages.findLastIndex((one) => isOwn(one) && !one.retracted && !retracted?.has(one.id));
  const followsTakenBack = at < newest || optimistic.some(({ takenBack }) => takenBack);
  return followsTakenBack && at < lastReply ? undefined : messages[at];
}

/** A mark that is not set is absent, so that a row can be compared with the one before. */
const mark = (isSet: unknown): true | undefined => (isSet ? true : undefined);

/**
 * Builds the rows of one conversation. A row keeps its identity while its message and marks do, so that a change
 * re-renders only the rows it affects.
 */
export class TimelineBuilder {
  /** Most messages carry no mark, and with thousands of them that must cost next to nothing. */
  private plainItems = new WeakMap<ServerMessage, MessageItem>();
  private markedItems = new WeakMap<ServerMessage, MessageItem>();
  private sendItems = new WeakMap<PendingSend, OptimisticItem>();

  /** Whether the chat is with people may be known late. */
  private inRoom: boolean | undefined;

  build(input: TimelineBuildInput): TimelineItem[] {
    if (this.inRoom !== input.inRoom) {
      this.plainItems = new WeakMap();
      this.markedItems = new WeakMap();
      this.sendItems = new WeakMap();
    }
    this.inRoom = input.inRoom;
    const { session, messages, approval, optimistic } = input;
    const isRetracted = (key: string) => input.retracted?.has(key);
    const asked = approval && findRunningAsk(messages, approval);
    const readBy = newestReadBy(messages);
    const lastReply = messages.findLastIndex(({ role }) => role === 'assistant');
    const own = newestOwn(input, lastReply);

    const items: TimelineItem[] = messages.map((message, at) => {
      const takenBack = message.role === 'user' && (message.retracted || isRetracted(message.id));
      const asks = asked?.message === at ? asked : undefined;
      const isLive = message.id === input.liveId;
      // Whatever its turn says, an agent that has gone on since or has ended doesn't work on it.
      const died = at === lastReply ? input.sessionLive === false : at < lastReply && message.turn?.running;
      const quoted = findQuoted(messages, message);
      if (!takenBack && !asks && !isLive && !died && !quoted && message !== readBy && message !== own) {
        return this.plainItem(session, message);
      }
      return this.markedItem(session, message, {
        live: isLive ? input.live : null,
        retracted: mark(takenBack),
        askPart: asks?.part,
        readBy: message === readBy ? (message.read_by ?? undefined) : undefined,
        quoted,
        mine: mark(message === own),
        died: mark(died),
      });
    });
    let last = -1;
    for (const send of optimistic) {
      const item = this.sendItem(session, send, mark(send === own));
      const next = isUnderWay(send) ? -1 : items.findIndex((one, at) => at > last && isWrittenAfter(one, send.below));
      last = next < 0 ? items.length : next;
      items.splice(last, 0, item);
    }
    return items;
  }

  private plainItem(session: string, message: ServerMessage): MessageItem {
    const known = this.plainItems.get(message);
    if (known) return known;
    const item: MessageItem = { kind: 'message', session, message, inRoom: this.inRoom, live: null };
    this.plainItems.set(message, item);
    return item;
  }

  private markedItem(session: string, message: ServerMessage, marks: Marks): MessageItem {
    const known = this.markedItems.get(message);
    if (known && markNames.every((name) => known[name] === marks[name])) return known;
    const item: MessageItem = { kind: 'message', session, message, inRoom: this.inRoom, ...marks };
    this.markedItems.set(message, item);
    return item;
  }

  private sendItem(session: string, send: PendingSend, mine?: boolean): OptimisticItem {
    const known = this.sendItems.get(send);
    if (known && known.mine === mine) return known;
    const item: OptimisticItem = {
      kind: 'optimistic',
      session,
      send,
      inRoom: this.inRoom,
      retracted: send.takenBack,
      mine,
    };
    this.sendItems.set(send, item);
    return item;
  }
}

/** A stable key for a row. */
export const timelineKey = (item: TimelineItem): string =>
  item.kind === 'message' ? `m:${item.message.id}` : `s:${item.send.id}`;

export const isOwnSendItem = (item: TimelineItem) =>
  item.kind === 'optimistic' || (item.kind === 'message' && item.message.role === 'user' && !item.message.peer);

export const isAgentReplyItem = (item: TimelineItem) =>
  item.kind === 'message' && item.message.role === 'assistant' && !item.message.peer && !item.message.sender;

const newestReply = (items: TimelineItem[]) =>
  items.findLast((item) => item.kind === 'message' && item.message.role === 'assistant') as MessageItem | undefined;

/** The id of the newest reply, empty when there is none. */
export const newestReplyId = (items: TimelineItem[]) => newestReply(items)?.message.id ?? '';

export const newestReplyText = (items: TimelineItem[]) =>
  (newestReply(items)?.message.parts ?? [])
    .map((part) => (part.type === 'text' ? part.text : ''))
    .join(' ')
    .trim();

const runOnItems = new WeakMap<MessageItem, MessageItem>();

function withRunOn(item: MessageItem, runOn: boolean, named: boolean): MessageItem {
  if (Boolean(item.runOn) === runOn && Boolean(item.named) === named) return item;
  const known = runOnItems.get(item);
  if (known?.runOn === runOn && known.named === named) return known;
  const marked = { ...item, runOn, named };
  runOnItems.set(item, marked);
  return marked;
}

/** Who wrote a message of a chat with people; empty for the user's own, and for agents. */
const senderOf = (item: TimelineItem) =>
  item.kind === 'message' && item.message.role === 'assistant' ? (item.message.sender?.id ?? '') : '';

/** Some events of a chat network bring nothing to show, so they have no row that could say who wrote. */
const isBlank = (item: TimelineItem) =>
  item.kind === 'message' &&
  !item.message.retracted &&
  item.message.parts.every((part) => part.type === 'text' && !part.text);

/**
 * Marks the messages that follow another of the same person, and those that begin a run where several write. Returns the
 * same list when no mark changes. `all` has also what isn't shown yet.
 */
export function markRunOn(items: TimelineItem[], all = items): TimelineItem[] {
  let previous = '';
  let changed = false;
  const first = all.find(senderOf);
  const areSeveral = first !== undefined && all.some((item) => senderOf(item) && senderOf(item) !== senderOf(first));
  const marked = items.map((item) => {
    if (isBlank(item)) return item;
    const sender = senderOf(item);
    const runOn = sender !== '' && sender === previous;
    previous = sender;
    if (item.kind !== 'message') return item;
    const next = withRunOn(item, runOn, areSeveral && sender !== '' && !runOn);
    changed ||= next !== item;
    return next;
  });
  return changed ? marked : items;
}
