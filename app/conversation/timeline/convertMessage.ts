import { splitRefNotes } from '~/core/api/conversations/refs';
import { messageText, trailingTextIndex } from '~/core/model/messages';
import type { AskedQuestion, AskPart, MediaPart, MessagePart, ToolPart } from '~/core/model/messageTypes';
import { splitSharedFiles } from '~/core/model/sharedFiles';
import { serverUrl } from '~/core/net/routing/route';
import { growingSpeakableText, toSpeakableText } from '~/core/thread/spoken/speakable';
import { showDirectionMarks } from '~/lib/text';
import type { MessageItem, TimelineItem } from './timeline';

/** One part of a message's content. Its place among the server's parts stays when others are folded. */
export type ContentPart = AnyPart & { place?: number };

type AnyPart =
  | TextContent
  /** Without a text, it was withheld. */
  | { type: 'reasoning'; text: string }
  | StepContent
  | QuestionContent
  | { type: 'picture'; src: string }
  | MediaPart
  | { type: 'files'; paths: string[] };

export interface TextContent {
  type: 'text';
  text: string;
  /** People write no Markdown: every sign of it stands for itself. */
  byPerson?: boolean;
  /** A note that leads to the agent's next step. It is folded in with it. */
  isNote?: boolean;
  /** The conversations that the text refers to, by title, if the server has named them. */
  refs?: Record<string, string>;
}

/** One tool call of the agent's work. */
export interface StepContent {
  type: 'step';
  tool: string;
  title: string;
  status: string;
  input?: string;
  output?: string;
}

/** What the agent asks in its reply. */
export interface QuestionContent {
  type: 'question';
  questions: AskedQuestion[];
  /** It is open, and answered below the conversation. */
  pending: boolean;
  /** The answer as the server keeps it. */
  answer: string;
}

/** One row of a thread, ready to be rendered. */
export interface ViewMessage {
  id: string;
  role: 'user' | 'assistant';
  content: ContentPart[];
  status?: 'running' | 'complete';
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

/** The agent's work, which is folded. Everything else is for the user to see, and so is the text that leads to it. */
const isWork = ({ type }: ContentPart | MessagePart) => type === 'reasoning' || type === 'tool' || type === 'step';

/**
 * Groups each run of reasoning and tool calls that contains a tool call, with the notes between them unless those still
 * show; every other part is on its own.
 */
export function groupMessageParts(parts: ContentPart[], showsNotes = false): PartGroup[] {
  const groups: PartGroup[] = [];
  let run: number[] = [];
  const endRun = () => {
    const hasStep = run.some((at) => parts[at]?.type === 'step');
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

/** A step without a result has been stopped if its turn is over. */
function stepContent(part: ToolPart, isOver: boolean): StepContent {
  const tool = part.name ?? 'tool';
  const title = showDirectionMarks(part.title || tool);
  const status = part.status === 'running' && isOver ? 'stopped' : (part.status ?? 'done');
  return { type: 'step', tool, title, status, input: part.input_summary, output: part.result_summary };
}

const questionContent = (part: AskPart, item: MessageItem, at: number): QuestionContent => ({
  type: 'question',
  questions: part.ask,
  pending: item.askPart === at,
  answer: part.answer ?? '',
});

const pictures = ({ message, session }: MessageItem): ContentPart[] =>
  (message.spoken?.images ?? []).map((image) => ({ type: 'picture', src: serverUrl(image, session) }));

const isRunning = ({ message, died }: MessageItem) => Boolean(message.turn?.running) && !died;

const isByPerson = ({ message, inRoom }: MessageItem) => Boolean(message.sender || inRoom);

/** Whether the text at this place leads to work, maybe with more text between them. */
function leadsToWork(parts: MessagePart[], at: number): boolean {
  const next = parts.slice(at).find(({ type }) => type !== 'text');
  return next !== undefined && isWork(next);
}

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
        const isNote = (!byPerson && !running && tail > at && leadsToWork(parts, at)) || undefined;
        return text ? [{ type: 'text', text, byPerson, isNote }] : [];
      }
      case 'reasoning':
        return [{ type: 'reasoning', text: part.redacted ? '' : (part.text ?? '') }];
      case 'tool':
        return [stepContent(part, isOver)];
      case 'ask':
        return [questionContent(part, item, at)];
      case 'media':
        return [part];
    }
  };
  const content: ContentPart[] = shown.flatMap((part, at) =>
    convertPart(part, at).map((one) => ({ ...one, place: at })),
  );

  const liveText = tail < 0 ? '' : parts.slice(tail).map(prepare).filter(Boolean).join('\n\n');
  if (liveText) content.push({ type: 'text', text: liveText, byPerson, place: tail });
  if (files.size) content.push({ type: 'files', paths: [...files] });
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
  return [...words, ...media];
}

function convert(item: TimelineItem): ViewMessage {
  const { session } = item;
  if (item.kind === 'message') {
    const { id, role } = item.message;
    if (role === 'user') return { item, id, role, content: ownContent(item) };
    const status = isRunning(item) ? 'running' : 'complete';
    return { item, id, role, status, ...replyContent(item) };
  }
  const { send } = item;
  return {
    item,
    id: `${session}:local:${send.id}`,
    role: 'user',
    content: [ownWords(send.text, Boolean(item.inRoom))],
  };
}

const converted = new WeakMap<TimelineItem, ViewMessage>();

/** Prepares a timeline item for its row. The same item always gives the same object. */
export function convertMessage(item: TimelineItem): ViewMessage {
  const known = converted.get(item);
  if (known) return known;
  const message = convert(item);
  converted.set(item, message);
  return message;
}
