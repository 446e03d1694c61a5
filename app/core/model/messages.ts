import type { LiveRecord, MessagePart, ServerMessage } from './messageTypes';

/** A message's text parts, joined by a blank line. */
export const messageText = (message: Pick<ServerMessage, 'parts'>): string =>
  message.parts
    .map((part) => (part.type === 'text' ? part.text : ''))
    .filter(Boolean)
    .join('\n\n');

/** Whether a message is a command that the user ran, and its output has come. */
export const hasShellResult = ({ shell }: ServerMessage) => shell?.stdout !== undefined || shell?.stderr !== undefined;

/** Where the run of text that ends the parts begins; −1 when they end in something else. */
export const trailingTextIndex = (parts: MessagePart[]): number => {
  const last = parts.findLastIndex((part) => part.type !== 'text');
  return last === parts.length - 1 ? -1 : last + 1;
};

/** The record of the message that is being read aloud, if one of them is. */
export function liveOfMessages(messages: ServerMessage[]): LiveRecord | null {
  const message = messages.find(({ spoken }) => spoken?.live);
  return message ? { id: message.id, at: message.spoken?.at, ...message.spoken?.live } : null;
}

/** A message without its transient fields. */
export function stripLive(message: ServerMessage): ServerMessage {
  if (!message.spoken?.live && !message.turn?.running) return message;
  const { live: _, ...spoken } = message.spoken ?? {};
  return { ...message, spoken: message.spoken && spoken, turn: { running: false } };
}

/** Replaces the message with the same id, or appends it. Searches from the end. */
export function upsertMessage(messages: ServerMessage[], message: ServerMessage): ServerMessage[] {
  const at = messages.findLastIndex(({ id }) => id === message.id);
  return at < 0 ? [...messages, message] : messages.with(at, message);
}

interface LoadedMessages {
  messages: ServerMessage[];
  /** The server has messages before the first of these. */
  older: boolean;
}

/** Merges in a thread's newest page, keeping loaded messages that precede it. */
export function mergeLatestPage(loaded: LoadedMessages, page: LoadedMessages): LoadedMessages {
  const first = page.messages[0]?.id;
  const at = loaded.messages.findIndex(({ id }) => id === first);
  if (at < 1) return page;
  return { messages: [...loaded.messages.slice(0, at), ...page.messages], older: loaded.older };
}

/** Merges in a page around one message: older loaded messages are dropped, newer ones kept. */
export function mergeAround(loaded: ServerMessage[], page: ServerMessage[]): ServerMessage[] {
  const last = page.at(-1);
  if (!last) return loaded;
  const known = new Map(loaded.map((message) => [message.id, message]));
  const inPage = new Set(page.map(({ id }) => id));
  const newer = loaded.filter((message) => !inPage.has(message.id) && message.at > last.at);
  return [...page.map((message) => known.get(message.id) ?? message), ...newer];
}

/** Puts a page of earlier messages in front, without those that are loaded. */
export function prependMessages(loaded: ServerMessage[], page: ServerMessage[]): ServerMessage[] {
  const known = new Set(loaded.map(({ id }) => id));
  const fresh = page.filter(({ id }) => !known.has(id));
  return fresh.length ? [...fresh, ...loaded] : loaded;
}

/** The last message of a time, with half a second of slack; the first when none is that early. */
export const messageAtOrBefore = (messages: ServerMessage[], time: number): ServerMessage | undefined =>
  messages.findLast(({ at }) => at <= time + 0.5) ?? messages[0];

/** Changes exactly when something happened at the end of the list. */
export function messageSignature(messages: ServerMessage[]): string {
  const last = messages.at(-1);
  if (!last) return '0';
  return [messages.length, last.id, last.parts.length, last.turn?.running ? 1 : 0, last.spoken?.id ?? ''].join('|');
}
