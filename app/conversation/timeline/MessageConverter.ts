/*
 * Turns timeline items into the message objects that the kit renders. An item is first looked up
 * in a cache, then converted by its kind and, for messages, by its role. Replies have their parts
 * reordered and folded, while the user's messages keep their text and media. What the kit's own
 * fields don't cover travels in the custom metadata. Since results are cached by object identity,
 * a changed item must be a new object to be converted again.
 */
import type { ContentPart, ToolCallPart, ViewMessage } from '~/conversation/kit/viewMessage';
import { serverUrl } from '~/core/net/routing/route';
import { messageText, trailingTextIndex } from '~/core/thread/messages';
import type { AskPart, MessagePart, ServerMessage, ToolPart } from '~/core/thread/messageTypes';
import type { PendingSend } from '~/core/thread/sends';
import { splitSharedFiles } from '~/core/thread/sharedFiles';
import type { SentenceTimeline } from '~/core/thread/spoken/sentenceTimeline';
import { toSpeakableText } from '~/core/thread/spoken/speakable';
import { showDirectionMarks } from '~/lib/text';
import type { MessageItem, TimelineItem } from './timeline';

/**
 * Questions and approvals travel as tool calls, and these names tell them from the steps of a
 * reply's work.
 */
export const questionTool = 'AskUserQuestion';
export const approvalTool = 'SessionApproval';

/** A message's data besides its content. */
export interface MessageCustom
  extends Partial<
    Pick<ServerMessage, 'command' | 'peer' | 'sender' | 'shell' | 'compacted' | 'held' | 'reactions' | 'places'>
  > {
  session?: string;
  replyTo?: ServerMessage['reply_to'];
  readBy?: string[];
  runOn?: boolean;
  /**
   * Set for the user's own messages and pending sends, not for replies.
   */
  retracted?: boolean;
  mine?: boolean;
  /** The id of the spoken reply, and how it was heard. */
  id?: number;
  figure?: boolean;
  unheard?: boolean;
  resume?: NonNullable<ServerMessage['spoken']>['resume'];
  song?: NonNullable<ServerMessage['spoken']>['song'];
  sentences?: string[];
  live?: SentenceTimeline | null;
  /** The text that is read aloud: the run of text that ends the message. */
  liveText?: string;
  /** A message that the thread does not have yet. */
  optimistic?: true;
  /**
   * Present together with `optimistic`, when the row was made from a send and not from a message.
   */
  send?: PendingSend;
}

/**
 * Makes null, a missing list and an empty list all undefined, so that a reader needs only one
 * check.
 */
const nonEmpty = <T>(list: T[] | null | undefined) => (list?.length ? list : undefined);

/**
 * Gathers what replies and the user's messages have in common. Callers spread it first and add the
 * fields that only their role has, such as `liveText` or `held`.
 */
function custom({ message, session, live, runOn, readBy }: MessageItem): MessageCustom {
  const { spoken } = message;
  return {
    session,
    command: message.command,
    peer: message.peer,
    shell: message.shell,
    compacted: message.compacted || undefined,
    reactions: nonEmpty(message.reactions),
    replyTo: message.reply_to,
    runOn: runOn || undefined,
    readBy,
    id: spoken?.id,
    figure: spoken?.figure,
    unheard: spoken?.unheard,
    resume: spoken?.resume,
    song: spoken?.song,
    sentences: spoken?.timeline?.sentences,
    live,
  };
}

/**
 * A call without an id of its own takes the fallback, which is built from the message id and the
 * part's place and so differs between the parts of a message.
 */
function toolCall(part: ToolPart, fallbackId: string): ToolCallPart {
  const name = part.name ?? 'tool';
  const title = showDirectionMarks(part.title ?? part.name ?? '');
  const args = { title, summary: part.input_summary ?? '', status: part.status };
  const call = { type: 'tool-call' as const, toolCallId: part.tool_use_id ?? fallbackId, toolName: name, args };
  // A running call has no `result` at all. Any other status gets one, if only an empty string, so
  // a finished call without a summary still differs from a running one.
  if (part.status === 'running') return call;
  return { ...call, result: part.result_summary ?? '', isError: part.status === 'error' };
}

/**
 * `at` must be the index in the message's full list of parts, because it is compared with
 * `item.askPart`. Just the question at that place can be pending or carry the approval; the others
 * get false and null.
 */
function askCall(part: AskPart, item: MessageItem, at: number): ToolCallPart {
  const asksNow = item.askPart === at;
  const approval = (asksNow && item.approval) || null;
  const pending = Boolean(asksNow && item.askPending);
  return {
    type: 'tool-call',
    toolCallId: part.tool_use_id ?? `${item.message.id}:${at}:ask`,
    toolName: questionTool,
    args: { questions: part.ask ?? [], approval, pending, answerText: part.answer ?? '' },
  };
}

function pictures({ message, session }: MessageItem): ContentPart[] {
  return (message.spoken?.images ?? []).map((image) => {
    const src = serverUrl(image, session);
    // Only https, blob and image data URLs become the kit's image parts. Other sources, such as a
    // relative path, go into a data part of their own.
    return /^(https:|blob:|data:image\/)/i.test(src)
      ? { type: 'image', image: src }
      : { type: 'data-picture', data: { src } };
  });
}

/** A reply's parts. Once its turn is over, the text between its steps is folded in with them. */
function replyContent(item: MessageItem): { content: ContentPart[]; liveText?: string } {
  const { message } = item;
  const { parts } = message;
  // Where the closing run of text begins, or negative if the reply does not end in text.
  const tail = trailingTextIndex(parts);
  const running = Boolean(message.turn?.running);
  // A set, so a file that several texts share is listed once, at the place of its first mention.
  const files = new Set<string>();
  // Besides returning the words, this collects the shared files, so each text must pass through it
  // even if no words remain.
  const prepare = (part: MessagePart | undefined) => {
    const { words, files: shared } = splitSharedFiles(toSpeakableText(part?.type === 'text' ? part.text : ''));
    for (const path of shared) files.add(path);
    return words;
  };

  // The closing text is left out here and joined below. The slice starts at 0, so `at` is still
  // the index among all parts.
  const shown = tail < 0 ? parts : parts.slice(0, tail);
  const content = shown.flatMap((part, at): ContentPart[] => {
    switch (part.type) {
      case 'text': {
        const text = prepare(part);
        // For text, tool, text the tail is 2, so the first text becomes reasoning once the turn is
        // over. It stays text while the turn runs, right before a question, or if no closing text
        // follows, since a tail of -1 is never above `at`.
        const isInterim = !running && tail > at && parts[at + 1]?.type !== 'ask';
        return text ? [{ type: isInterim ? 'reasoning' : 'text', text }] : [];
      }
      case 'reasoning':
        // Withheld or empty reasoning keeps its place as a part with no text, only a summary.
        if (part.redacted || !part.text) return [{ type: 'reasoning', text: '', summary: 'thought' }];
        return [{ type: 'reasoning', text: part.text }];
      case 'tool':
        return [toolCall(part, `${message.id}:${at}`)];
      case 'ask':
        return [askCall(part, item, at)];
      case 'media':
        return [{ type: 'data-media', data: part }];
      default:
        return [];
    }
  });

  // Texts that come out empty are dropped before joining, so "A", "" and "B" give "A" and "B" with
  // one blank line between them.
  const liveText = tail < 0 ? '' : parts.slice(tail).map(prepare).filter(Boolean).join('\n\n');
  if (liveText) content.push({ type: 'text', text: liveText });
  // Has to come after both passes of `prepare`, which fill the set.
  if (files.size) content.push({ type: 'data-files', data: { paths: [...files] } });
  return { content: [...content, ...pictures(item)], liveText: liveText || undefined };
}

function convertReply(item: MessageItem): ViewMessage<MessageCustom> {
  const { message } = item;
  const { content, liveText } = replyContent(item);
  return {
    id: message.id,
    role: 'assistant',
    createdAt: new Date(message.at * 1000),
    content,
    status: message.turn?.running ? { type: 'running' } : { type: 'complete', reason: 'stop' },
    metadata: { custom: { ...custom(item), sender: message.sender, places: nonEmpty(message.places), liveText } },
  };
}

function convertOwn(item: MessageItem): ViewMessage<MessageCustom> {
  const { message, retracted, mine } = item;
  // Media are moved behind the text, whatever their place among the parts was.
  const media = message.parts.filter((part) => part.type === 'media');
  const text = messageText(message);
  // An empty text part is kept if there are no media, so the content always has at least one part.
  return {
    id: message.id,
    role: 'user',
    createdAt: new Date(message.at * 1000),
    content: [
      ...(text || !media.length ? [{ type: 'text' as const, text }] : []),
      ...media.map((data) => ({ type: 'data-media' as const, data })),
    ],
    metadata: { custom: { ...custom(item), retracted, mine, held: message.held ?? undefined } },
  };
}

function convert(item: TimelineItem): ViewMessage<MessageCustom> {
  if (item.kind === 'message') return item.message.role === 'user' ? convertOwn(item) : convertReply(item);
  const { session } = item;
  if (item.kind === 'approval') {
    // Built from the session alone, so a later approval in the same session keeps the same row id.
    const id = `${session}:approval`;
    const args = { approval: item.approval };
    return {
      id,
      role: 'assistant',
      content: [{ type: 'tool-call', toolCallId: id, toolName: approvalTool, args }],
      status: { type: 'requires-action', reason: 'tool-calls' },
    };
  }
  // Messages and approvals have returned by now, which leaves a send that has no server message
  // yet.
  const { send, mine } = item;
  return {
    id: `${session}:local:${send.id}`,
    role: 'user',
    createdAt: new Date(send.at * 1000),
    content: [{ type: 'text', text: send.text }],
    metadata: { custom: { optimistic: true, send, session, retracted: send.takenBack, mine } },
  };
}

/**
 * Holds its keys weakly, so a conversion can be freed along with its item.
 */
const converted = new WeakMap<TimelineItem, ViewMessage<MessageCustom>>();

/** Converts a timeline item for the kit. The same item always gives the same object. */
export function MessageConverter(item: TimelineItem): ViewMessage<MessageCustom> {
  // Returning the earlier object lets code that compares by identity see that the row is
  // unchanged.
  const known = converted.get(item);
  if (known) return known;
  const message = convert(item);
  converted.set(item, message);
  return message;
}
