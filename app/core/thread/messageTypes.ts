import * as v from 'valibot';

/** What is read aloud of a reply, and when each sentence begins. */
export interface SentenceRecord {
  sentences?: string[];
  offsets?: number[];
}

/** The record of a reply that is being read aloud now. */
export interface LiveRecord extends SentenceRecord {
  id?: string;
  at?: number;
  sentence?: number | string | null;
  elapsed?: number;
  server_time?: number;
  delay?: number;
  paused?: boolean;
}

/** How a reply was spoken. */
export interface Spoken {
  id?: number;
  at?: number;
  figure?: boolean;
  unheard?: boolean;
  resume?: { sentence: number; at_s: number; dur_s: number } | null;
  song?: { title?: string } | null;
  live?: LiveRecord | null;
  timeline?: SentenceRecord | null;
  /** Server paths or addresses of pictures that go with the reply. */
  images?: string[];
}

export interface TextPart {
  type: 'text';
  text: string;
}

interface ReasoningPart {
  type: 'reasoning';
  text?: string;
  redacted?: boolean;
}

export interface ToolPart {
  type: 'tool';
  name?: string;
  title?: string;
  input_summary?: string;
  status?: string;
  tool_use_id?: string;
  result_summary?: string;
}

export interface AskPart {
  type: 'ask';
  ask?: AskedQuestion[];
  answer?: string | null;
  status?: string;
  tool_use_id?: string;
}

/** A picture, a recording or a file of a chat with people; its card knows the fields. */
export interface MediaPart {
  type: 'media';
  [field: string]: unknown;
}

export type MessagePart = TextPart | ReasoningPart | ToolPart | AskPart | MediaPart;

const text = v.fallback(v.optional(v.string()), undefined);
const number = v.fallback(v.optional(v.number()), undefined);
const flag = v.fallback(v.optional(v.boolean()), undefined);

const questionOption = v.object({
  n: number,
  label: v.fallback(v.string(), ''),
  description: text,
  detail: text,
  checked: flag,
});

const question = v.object({
  header: text,
  question: v.fallback(v.string(), ''),
  multiSelect: flag,
  /** False where the agent takes none but its own options. */
  free_text: flag,
  options: v.fallback(v.array(questionOption), []),
});

export type QuestionOption = v.InferOutput<typeof questionOption>;
export type AskedQuestion = v.InferOutput<typeof question>;

const reaction = v.object({
  key: v.string(),
  count: v.fallback(v.number(), 1),
  mine: flag,
  by: v.fallback(v.array(v.string()), []),
});
export type Reaction = v.InferOutput<typeof reaction>;

const person = v.object({ id: v.string(), name: v.fallback(v.string(), '') });
const sender = v.object({
  ...person.entries,
  avatar: v.fallback(v.optional(v.object({ url: v.string(), etag: text })), undefined),
  contact: v.fallback(v.optional(person), undefined),
});
export type Sender = v.InferOutput<typeof sender>;

const shellCommand = v.object({ command: v.string(), stdout: text, stderr: text });
export type ShellCommand = v.InferOutput<typeof shellCommand>;

const replyTo = v.object({ id: text, text, name: text, mine: flag });
export type ReplyTo = v.InferOutput<typeof replyTo>;

/** What only some messages carry. Most carry none of it, so each field is looked at only where it stands. */
const extras = {
  reactions: v.array(reaction),
  reply_to: replyTo,
  places: v.array(v.record(v.string(), v.unknown())),
  command: v.looseObject({ text }),
  peer: v.object({ name: v.fallback(v.string(), '') }),
  sender,
  shell: shellCommand,
  compacted: v.boolean(),
  held: v.string(),
  retracted: v.boolean(),
  read_by: v.array(v.string()),
};

type Extras = { [Field in keyof typeof extras]?: v.InferOutput<(typeof extras)[Field]> | null };

/** One message of a thread. */
export interface ServerMessage extends Extras {
  id: string;
  role: 'user' | 'assistant';
  /** Seconds since the epoch. */
  at: number;
  parts: MessagePart[];
  spoken?: Spoken | null;
  turn?: { running?: boolean } | null;
}

type Loose = Record<string, unknown>;

const isRecord = (value: unknown): value is Loose => typeof value === 'object' && value !== null;

const textFields = ['text', 'name', 'title', 'input_summary', 'status', 'tool_use_id', 'result_summary', 'answer'];

function readPart(value: unknown): MessagePart | undefined {
  if (!isRecord(value) || typeof value.type !== 'string') return undefined;
  if (value.type === 'media') return value as MediaPart;
  if (value.type === 'text' && typeof value.text !== 'string') return undefined;
  const wrong = textFields.filter((field) => value[field] !== undefined && typeof value[field] !== 'string');
  const part = wrong.length ? Object.fromEntries(Object.entries(value).filter(([key]) => !wrong.includes(key))) : value;
  if (part.type !== 'ask') return part as unknown as MessagePart;
  return { ...part, ask: v.parse(v.fallback(v.array(question), []), part.ask) } as AskPart;
}

/**
 * Checks one message from a server. This is done by hand because a thread brings thousands at once: a sound message is
 * given back as it came, and only one with a wrong field is copied without it.
 */
export function readMessage(value: unknown): ServerMessage | undefined {
  if (!isRecord(value) || typeof value.id !== 'string' || !value.id) return undefined;
  const fixes: Loose = {};
  if (value.role !== 'user' && value.role !== 'assistant') fixes.role = 'assistant';
  if (typeof value.at !== 'number') fixes.at = 0;
  if (value.spoken && !isRecord(value.spoken)) fixes.spoken = null;
  if (value.turn && !isRecord(value.turn)) fixes.turn = null;

  const given = Array.isArray(value.parts) ? value.parts : [];
  const parts = given.map(readPart);
  if (given !== value.parts || parts.some((part, at) => part !== given[at])) {
    fixes.parts = parts.filter((part) => part !== undefined);
  }

  for (const field in extras) {
    if (value[field] === undefined || value[field] === null) continue;
    const read = v.safeParse(extras[field as keyof typeof extras], value[field]);
    fixes[field] = read.success ? read.output : undefined;
  }
  for (const _ in fixes) return { ...value, ...fixes } as unknown as ServerMessage;
  return value as unknown as ServerMessage;
}

/** The sound messages of a server's list, oldest first as they came. */
export const readMessages = (value: unknown): ServerMessage[] =>
  Array.isArray(value) ? value.map(readMessage).filter((message) => message !== undefined) : [];

const approval = v.object({
  key: v.fallback(v.string(), ''),
  id: text,
  /** "question" for the agent's question tool, anything else for a permission. */
  kind: v.fallback(v.string(), ''),
  question: text,
  options: v.fallback(v.array(v.object({ n: v.number(), label: v.fallback(v.string(), ''), detail: text })), []),
  questions: v.fallback(v.array(question), []),
  multiSelect: flag,
  /** Some options have scrolled off the terminal that asks. */
  partial: flag,
  several: flag,
  asked_at: number,
  tool_use_id: text,
});

/** An agent's question or its request for a permission. */
export type Approval = v.InferOutput<typeof approval>;

/** Reads what a server says is being asked; nothing when nothing is. */
export const readApproval = (value: unknown): Approval | null => (isRecord(value) ? v.parse(approval, value) : null);
