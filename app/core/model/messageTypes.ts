import * as v from 'valibot';
import { given, id, idText, list, maybe, maybeNumbers, number, shownText, text } from '~/lib/data/fields';
import { isRecord, own } from '~/lib/data/records';

const maybeText = maybe(v.string());
const maybeNumber = maybe(v.number());
const maybeFlag = maybe(v.boolean());

/** What is read aloud of a reply, and when each sentence begins. */
const sentenceRecord = v.object({ sentences: maybe(v.array(v.string())), offsets: maybe(v.array(v.number())) });
export type SentenceRecord = v.InferOutput<typeof sentenceRecord>;

/** The record of a reply that is being read aloud now. */
export const liveRecord = v.object({
  ...sentenceRecord.entries,
  id: maybe(idText),
  at: maybeNumber,
  sentence: maybe(v.nullable(v.union([v.number(), v.string()]))),
  elapsed: maybeNumber,
  server_time: maybeNumber,
  delay: maybeNumber,
  paused: maybe(given),
});
export type LiveRecord = v.InferOutput<typeof liveRecord>;

/** How a reply was spoken. */
const spoken = v.object({
  id: maybe(id),
  at: maybeNumber,
  figure: maybeFlag,
  unheard: maybeFlag,
  resume: maybe(v.nullable(v.object({ sentence: v.number(), at_s: number, dur_s: number }))),
  song: maybe(v.nullable(v.object({ title: maybeText }))),
  live: maybe(v.nullable(liveRecord)),
  timeline: maybe(v.nullable(sentenceRecord)),
  /** Server paths or addresses of pictures that go with the reply. */
  images: maybe(list(v.string())),
});
export type Spoken = v.InferOutput<typeof spoken>;

/** An answer names its option by number, so these texts are only shown. */
const questionOption = v.object({
  n: maybe(v.pipe(idText, v.transform(Number), v.number())),
  label: shownText,
  description: maybe(shownText),
  detail: maybe(shownText),
  checked: maybeFlag,
});

const question = v.object({
  header: maybe(shownText),
  question: shownText,
  multiSelect: maybeFlag,
  /** False if the agent accepts only its own options. */
  free_text: maybeFlag,
  options: list(questionOption),
});

export type QuestionOption = v.InferOutput<typeof questionOption>;
export type AskedQuestion = v.InferOutput<typeof question>;

/** The text that shows what a tool has returned. */
const toolResult = v.pipe(
  v.nonNullish(v.unknown()),
  v.transform((result) => (typeof result === 'string' ? result : JSON.stringify(result))),
);

/** Every part that a message can have here. A newer server may send others, which are left out. */
const partSchemas = {
  text: v.object({ type: v.literal('text'), text: v.string() }),
  reasoning: v.object({ type: v.literal('reasoning'), text: maybeText, redacted: maybeFlag }),
  tool: v.object({
    type: v.literal('tool'),
    name: maybeText,
    title: maybeText,
    input_summary: maybeText,
    status: maybeText,
    tool_use_id: maybe(id),
    result_summary: maybe(toolResult),
  }),
  ask: v.object({
    type: v.literal('ask'),
    ask: list(question),
    answer: maybeText,
    status: maybeText,
    tool_use_id: maybe(id),
  }),
  /** A picture, a recording or a file in a chat with people. */
  media: v.object({
    type: v.literal('media'),
    kind: v.fallback(v.picklist(['image', 'video', 'voice', 'audio', 'file']), 'file'),
    /** A server path, a "phone-media:" reference or a web address; so is `thumb`. */
    url: maybeText,
    thumb: maybeText,
    name: maybe(shownText),
    text: maybeText,
    mimetype: maybeText,
    /** Pixels, bytes and milliseconds. */
    ...maybeNumbers('w', 'h', 'size', 'duration'),
    transcript: maybeText,
    /** Only the phone has the file. */
    on_phone: maybeFlag,
  }),
};

export type MessagePart = v.InferOutput<(typeof partSchemas)[keyof typeof partSchemas]>;
export type ToolPart = v.InferOutput<typeof partSchemas.tool>;
export type AskPart = v.InferOutput<typeof partSchemas.ask>;
export type MediaPart = v.InferOutput<typeof partSchemas.media>;

const reaction = v.object({
  key: v.string(),
  count: v.fallback(v.number(), 1),
  mine: maybeFlag,
  by: list(v.string()),
});
export type Reaction = v.InferOutput<typeof reaction>;

const person = v.object({ id: idText, name: text });
/** Who wrote a message in a chat with people, by the name that the user knows. */
const sender = v.pipe(
  v.object({
    ...person.entries,
    avatar: maybe(v.object({ url: v.string(), etag: maybeText })),
    contact: maybe(person),
  }),
  v.transform((one) => ({ ...one, name: one.contact?.name || one.name })),
);

const shellCommand = v.object({ command: text, stdout: maybeText, stderr: maybeText });
export type ShellCommand = v.InferOutput<typeof shellCommand>;

const replyTo = v.object({ id: maybe(idText), text: maybeText, name: maybeText, mine: maybeFlag });

export const messagePlace = v.object({
  /** "route" for a route; anything else is a set of places. */
  kind: text,
  points: list(v.object({ lat: v.number(), lon: v.number(), name: text })),
});
export type MessagePlace = v.InferOutput<typeof messagePlace>;

/** Optional message fields. Most messages have none, so each is parsed only when present. */
const extras = {
  reactions: list(reaction),
  reply_to: replyTo,
  places: list(messagePlace),
  command: v.looseObject({ text: maybeText }),
  peer: v.object({ name: text }),
  sender,
  shell: shellCommand,
  compacted: v.boolean(),
  held: v.string(),
  retracted: v.boolean(),
  read_by: list(v.string()),
  spoken,
};

type Extras = { [Field in keyof typeof extras]?: v.InferOutput<(typeof extras)[Field]> | null };

/** One message of a thread. */
export interface ServerMessage extends Extras {
  id: string;
  role: 'user' | 'assistant';
  /** Seconds since the epoch. */
  at: number;
  parts: MessagePart[];
  turn?: { running?: boolean } | null;
}

type Fields = Record<string, unknown>;

function readPart(value: unknown): MessagePart[] {
  const type = isRecord(value) ? String(value.type) : '';
  const schema = own<v.GenericSchema<unknown, MessagePart>>(partSchemas, type);
  const read = schema && v.safeParse(schema, value);
  return read?.success ? [read.output] : [];
}

/** The largest time a Date can hold, in seconds. */
const farthestTime = 8.64e12;

/** Validates one message. Written by hand for speed, as a thread brings thousands at once. */
export function readMessage(value: unknown): ServerMessage | undefined {
  if (!isRecord(value) || !v.is(idText, value.id)) return undefined;
  const message = {
    ...value,
    id: String(value.id),
    parts: Array.isArray(value.parts) ? value.parts.flatMap(readPart) : [],
  } as Fields;
  if (value.role !== 'user' && value.role !== 'assistant') message.role = 'assistant';
  if (typeof value.at !== 'number' || Math.abs(value.at) > farthestTime) message.at = 0;
  if (value.turn && !isRecord(value.turn)) message.turn = null;

  for (const field in extras) {
    if (value[field] === undefined || value[field] === null) continue;
    const read = v.safeParse(extras[field as keyof typeof extras], value[field]);
    message[field] = read.success ? read.output : undefined;
  }
  return message as unknown as ServerMessage;
}

/** The valid messages of a server's list, in their original order. */
export const readMessages = (value: unknown): ServerMessage[] =>
  Array.isArray(value) ? value.map(readMessage).filter((message) => message !== undefined) : [];

const approval = v.object({
  key: v.fallback(id, ''),
  id: maybe(id),
  /** "question" for the agent's question tool, anything else for a permission. */
  kind: text,
  question: maybe(shownText),
  options: list(v.object({ n: id, label: shownText, detail: maybe(shownText) })),
  questions: list(question),
  multiSelect: maybeFlag,
  /** Some options have scrolled off the terminal that asks. */
  partial: maybeFlag,
  several: maybeFlag,
  asked_at: maybeNumber,
  tool_use_id: maybe(id),
});

/** An agent's question or its request for a permission. */
export type Approval = v.InferOutput<typeof approval>;

/** Parses the open question or permission request; null if there is none. */
export const readApproval = (value: unknown): Approval | null => (isRecord(value) ? v.parse(approval, value) : null);
