import { serverUrl } from '~/core/net/routing/route';
import { splitRefNotes } from '~/core/sessions/drafts/refs';
import { messageText, trailingTextIndex } from '~/core/thread/messages';
import type { Approval, AskedQuestion, AskPart, MediaPart, MessagePart, ToolPart } from '~/core/thread/messageTypes';
import { splitSharedFiles } from '~/core/thread/sharedFiles';
import { growingSpeakableText, toSpeakableText } from '~/core/thread/spoken/speakable';
import { showDirectionMarks } from '~/lib/text';
import type { MessageItem, TimelineItem } from './timeline';

/** One part of a message's content. Its place among the server's parts stays when others are folded. */
export type ContentPart = AnyPart & { place?: number };

type AnyPart =
  | TextContent
  | { type: 'reasoning'; text: string; summary?: string }
  | ToolCallPart
  | { type: 'image'; image: string }
  | { type: 'data-media'; data: MediaPart }
  | { type: 'data-files'; data: { paths: string[] } }
  | { type: 'data-picture'; data: { src: string } };

export interface TextContent {
  type: 'text';
  text: string;
  /** People write no Markdown: every sign of it stands for itself. */
  byPerson?: boolean;
  /** A note between an agent's steps. It is folded in with them. */
  isNote?: boolean;
  /** The conversations that the text refers to, by title, if the server has named them. */
  refs?: Record<string, string>;
}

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
export interface ViewMessage {
  id: string;
  role: 'user' | 'assistant';
  createdAt?: Date;
  content: ContentPart[];
  status?: 'running' | 'complete' | 'asking';
  /** The text that is read aloud: the run of text that ends the message. */
  liveText?: string;
  /** What the row was made of. */
  item: TimelineItem;
}

/** Parts that are rendered together: those of one group with a key, or a single part without one. */
export interface PartGroup {
  groupKey?: string;
  indices: number[];
}

const isWork = (part: ContentPart) =>
  part.type === 'reasoning' ||
  (part.type === 'tool-call' && part.toolName !== questionTool && part.toolName !== approvalTool);

/**
 * Groups each run of reasoning and tool calls that contains a tool call, with the notes between them unless those still
 * show; every other part is on its own.
 */
export function groupMessageParts(parts: ContentPart[], showsNotes = false): PartGroup[] {
  const groups: PartGroup[] = [];
  let run: number[] = [];
  const endRun = () => {
    const hasStep = run.some((at) => parts[at]?.type === 'tool-call');
    if (hasStep) groups.push({ groupKey: `work:${parts[run[0] ?? 0]?.place ?? run[0]}`, indices: run });
    else groups.push(...run.map((at) => ({ indices: [at] })));
    run = [];
  };
  for (const [at, part] of parts.entries()) {
    if (isWork(part) || (!showsNotes && part.type === 'text' && part.isNote)) run.push(at);
    else {
      endRun();
      groups.push({ indices: [at] });
    }
  }
  endRun();
  return groups;
}

export const questionTool = 'AskUserQuestion';
export const approvalTool = 'SessionApproval';

/** A step without a result has been stopped if its turn is over. */
function toolCall(part: ToolPart, fallbackId: string, isOver: boolean): ToolCallPart {
  const name = part.name ?? 'tool';
  const title = showDirectionMarks(part.title ?? part.name ?? '');
  const args = { title, summary: part.input_summary ?? '', status: part.status };
  const call = { type: 'tool-call' as const, toolCallId: part.tool_use_id ?? fallbackId, toolName: name, args };
  if (part.status === 'running') return isOver ? { ...call, args: { ...args, status: 'stopped' } } : call;
  return { ...call, result: part.result_summary ?? '', isError: part.status === 'error' };
}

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
    return /^(https:|blob:|data:image\/)/i.test(src)
      ? { type: 'image', image: src }
      : { type: 'data-picture', data: { src } };
  });
}

const isRunning = ({ message, died }: MessageItem) => Boolean(message.turn?.running) && !died;

const isByPerson = ({ message, inRoom }: MessageItem) => Boolean(message.sender || inRoom);

/** A reply's parts. Once its turn is over, the text between its steps is folded in with them. */
function replyContent(item: MessageItem): { content: ContentPart[]; liveText?: string } {
  const { message } = item;
  const { parts } = message;
  const byPerson = isByPerson(item) || undefined;
  const tail = trailingTextIndex(parts);
  const running = isRunning(item);
  const isOver = message.turn ? !running : Boolean(item.died);
  const files = new Set<string>();
  const prepare = (part: MessagePart) => {
    if (part.type !== 'text') return '';
    if (byPerson) return part.text;
    const { words, files: shared } = splitSharedFiles(part.text);
    for (const path of shared) files.add(path);
    return running && part === parts.at(-1) ? growingSpeakableText(words) : toSpeakableText(words);
  };

  const shown = tail < 0 ? parts : parts.slice(0, tail);
  const convertPart = (part: MessagePart, at: number): ContentPart[] => {
    switch (part.type) {
      case 'text': {
        const text = prepare(part);
        const isNote = (!byPerson && !running && tail > at && parts[at + 1]?.type !== 'ask') || undefined;
        return text ? [{ type: 'text', text, byPerson, isNote }] : [];
      }
      case 'reasoning':
        if (part.redacted || !part.text) return [{ type: 'reasoning', text: '', summary: 'thought' }];
        return [{ type: 'reasoning', text: part.text }];
      case 'tool':
        return [toolCall(part, `${message.id}:${at}`, isOver)];
      case 'ask':
        return [askCall(part, item, at)];
      case 'media':
        return [{ type: 'data-media', data: part }];
      default:
        return [];
    }
  };
  const content: ContentPart[] = shown.flatMap((part, at) =>
    convertPart(part, at).map((one) => ({ ...one, place: at })),
  );

  const liveText = tail < 0 ? '' : parts.slice(tail).map(prepare).filter(Boolean).join('\n\n');
  if (liveText) content.push({ type: 'text', text: liveText, byPerson, place: tail });
  if (files.size) content.push({ type: 'data-files', data: { paths: [...files] } });
  return { content: [...content, ...pictures(item)], liveText: liveText || undefined };
}

/** The user's own words. To an agent they may refer to other conversations. */
const ownWords = (text: string, byPerson: boolean): TextContent =>
  byPerson ? { type: 'text', text, byPerson } : { type: 'text', ...splitRefNotes(text) };

function ownContent(item: MessageItem): ContentPart[] {
  const { message } = item;
  const media = message.parts.filter((part) => part.type === 'media');
  const text = messageText(message);
  const words = text || !media.length ? [ownWords(text, isByPerson(item))] : [];
  return [...words, ...media.map((data) => ({ type: 'data-media' as const, data }))];
}

function convert(item: TimelineItem): ViewMessage {
  const { session } = item;
  if (item.kind === 'message') {
    const { id, role, at } = item.message;
    const createdAt = new Date(at * 1000);
    if (role === 'user') return { item, id, role, createdAt, content: ownContent(item) };
    const status = isRunning(item) ? 'running' : 'complete';
    return { item, id, role, createdAt, status, ...replyContent(item) };
  }
  if (item.kind === 'approval') {
    const id = `${session}:approval`;
    const args = { approval: item.approval };
    return {
      item,
      id,
      role: 'assistant',
      content: [{ type: 'tool-call', toolCallId: id, toolName: approvalTool, args }],
      status: 'asking',
    };
  }
  const { send } = item;
  return {
    item,
    id: `${session}:local:${send.id}`,
    role: 'user',
    createdAt: new Date(send.at * 1000),
    content: [ownWords(send.text, Boolean(item.inRoom))],
  };
}

const converted = new WeakMap<TimelineItem, ViewMessage>();

/** Converts a timeline item for the kit. The same item always gives the same object. */
export function convertMessage(item: TimelineItem): ViewMessage {
  const known = converted.get(item);
  if (known) return known;
  const message = convert(item);
  converted.set(item, message);
  return message;
}
