import { splitRefNotes } from '~/core/api/conversations/refs';
import { isPhoneFileRef } from '~/core/cache/phoneFiles';
import { messageText } from '~/core/model/messages';
import type { ServerMessage, ShellCommand } from '~/core/model/messageTypes';
import { splitSharedFiles } from '~/core/model/sharedFiles';
import { highestFirst } from '~/lib/data/lists';
import { collapseSpaces, holdsPhrase, unspaced, withoutSentenceEnd, wordLetter } from '~/lib/text';
import { nowSeconds } from '~/lib/time';
import type { PendingSend } from './sends';

const echoWindowS = 900;
/** How long an accepted message without an echo may be on its way, in seconds. */
const overdueS = 5 * 60;
/** How long a message that the server keeps waiting may be on its way, in seconds. */
const waitingOverdueS = 6 * 3_600;

/** The terminal's own commands, of which no thread shows all. */
export const isCommand = ({ text }: Pick<PendingSend, 'text'>) => /^[/!]/.test(text);

export const overdueAt = ({ at, waiting }: PendingSend) => at + (waiting ? waitingOverdueS : overdueS);

/** Whether the server has said that it has the message. */
export const isAccepted = ({ state, unanswered }: PendingSend) => state === 'sent' && !unanswered;

/** Whether an accepted message stands above the loaded ones, as newer ones fill the page. One that waits comes later. */
export const isAbove = (send: PendingSend, [first]: ServerMessage[]) =>
  isAccepted(send) && !send.waiting && !send.takenBack && first !== undefined && first.at > (send.below ?? first.at);

/** What has become of a message that its thread doesn't show. */
export type SendStep =
  /** It waits for its files, its turn, or the check of its words. */
  | 'waiting'
  | 'sending'
  /** The server has it, or will have it soon. */
  | 'accepted'
  /** Nobody knows whether it has arrived. */
  | 'unknown'
  | 'refused'
  /** It was typed into the agent's terminal, which didn't take it. */
  | 'untaken'
  | 'takenBack';

export function stepOf(send: PendingSend, now = nowSeconds()): SendStep {
  const { state, waitsFor, unanswered, takenBack } = send;
  if (takenBack) return 'takenBack';
  if (state === 'sending') return waitsFor ? 'waiting' : 'sending';
  if (state === 'sent') return now <= overdueAt(send) ? 'accepted' : 'unknown';
  if (state === 'untaken') return 'untaken';
  return unanswered ? 'unknown' : 'refused';
}

/** A message of the user as the thread has it. */
interface UserSend {
  id?: string;
  at: number;
  text: string;
  command?: { text?: string } | null;
  shell?: ShellCommand | null;
  hasMedia?: boolean;
  /** The id of the message that it replies to. */
  replyTo?: string;
  /** Of the user's first message: when the thread began, as far as it is loaded. */
  threadAt?: number;
}

export const userSends = (messages: ServerMessage[]): UserSend[] =>
  messages
    .filter(({ role, peer, compacted }) => compacted || (role === 'user' && !peer))
    .map((message, index) => ({
      id: message.id,
      at: message.at,
      text: message.compacted ? '/compact' : messageText(message),
      command: message.command,
      shell: message.shell,
      hasMedia: message.parts.some(({ type }) => type === 'media'),
      replyTo: message.reply_to?.id,
      threadAt: index ? undefined : messages[0]?.at,
    }));

/** The agent's newest reply. What people write tells nothing of a message to them. */
export const lastReplyId = (messages: ServerMessage[]) =>
  messages.findLast(({ role, peer, sender }) => role === 'assistant' && !peer && !sender)?.id ?? '';

const isProse = (text: string) => /\p{L}/u.test(text) && !/[`/\\\n\r]/.test(text) && !/^[!$]/.test(text);
const tightBang = (text: string) => text.replace(/^!\s+/, '!');
/** What some servers put before the words of a reply. The quote may hold quotation marks itself. */
const quotedReplyPrefix = /^Re:\s*["“”].*["“”]\s*[—–-]\s*$/;

/** Whether a message of the thread is the echo of a text that was sent. */
export function sendMatchesText(send: UserSend, sent: string): boolean {
  const wanted = collapseSpaces(sent);
  if (!wanted) return false;
  // The phone's own chats echo attached files as media, without the words.
  if (send.hasMedia && splitSharedFiles(sent, isPhoneFileRef).files.length) return true;
  if (send.shell) {
    const command = collapseSpaces(send.shell.command);
    return command !== '' && wanted.startsWith('!') && collapseSpaces(wanted.slice(1)) === command;
  }
  const text = collapseSpaces(send.text);
  if (text === wanted) return true;
  if (isProse(send.text) && isProse(sent) && !send.command && withoutSentenceEnd(text) === withoutSentenceEnd(wanted)) {
    return true;
  }
  if (wanted.startsWith('!') && tightBang(text) === tightBang(wanted)) return true;
  if (collapseSpaces(splitRefNotes(send.text).text) === wanted) return true;
  if (text.endsWith(wanted) && quotedReplyPrefix.test(text.slice(0, -wanted.length))) return true;
  const command = send.command?.text;
  return (
    command !== undefined && [command, `${command} ${send.text}`].some((typed) => collapseSpaces(typed) === wanted)
  );
}

/** A word, or about one where none have blanks between them. */
const words = new RegExp(`${wordLetter}+|[${unspaced}]{2}`, 'gu');
/** Fewer words begin many messages. */
const tellingWords = 3;

/** Whether a message has been made of a draft that was begun with these words. */
export function isFinished(begun: string, { text }: UserSend): boolean {
  const start = collapseSpaces(begun);
  return collapseSpaces(text).startsWith(start) && (start.match(words) ?? []).length >= tellingWords;
}

function findEcho(send: PendingSend, echoes: UserSend[], used: Set<UserSend>, byWords: boolean): UserSend | undefined {
  const { before, after } = send;
  // What was accepted may arrive at any time.
  const latest = send.state === 'sent' ? Number.POSITIVE_INFINITY : send.at + echoWindowS;
  // The device's and the server's clocks may differ a lot, so the server's own times also tell what is new.
  const newest = before.length ? Math.max(...before) : Number.POSITIVE_INFINITY;
  const isInTime = (at: number) =>
    after !== undefined ? at >= after : at >= newest || (at > send.at - echoWindowS && at < latest);
  // Several messages may carry the same second.
  const known = [...before];
  const isKnown = ({ at }: UserSend) => known.includes(at) && known.splice(known.indexOf(at), 1).length > 0;
  // The same words may answer two people.
  const isForOther = ({ replyTo }: UserSend) => replyTo && send.replyTo && replyTo !== send.replyTo.id;
  // The first message of a new thread is the one that began it. In an older thread, its words tell.
  const isBeginning = ({ text, threadAt }: UserSend) =>
    (!send.takenBack && threadAt !== undefined && isInTime(threadAt)) ||
    holdsPhrase(collapseSpaces(text), collapseSpaces(send.text));
  // Chat networks may give files back as media, with other words or none.
  const bringsFiles = isAccepted(send) && splitSharedFiles(send.text).files.length > 0;
  const matches = (echo: UserSend) =>
    byWords ? sendMatchesText(echo, send.text) : (send.begins && isBeginning(echo)) || (bringsFiles && echo.hasMedia);
  return echoes.find(
    (echo) => !isKnown(echo) && !used.has(echo) && isInTime(echo.at) && !isForOther(echo) && matches(echo),
  );
}

/** Finds the messages that sends have become. Each is the echo of one send only. */
export function findEchoes(
  sends: PendingSend[],
  messages: ServerMessage[],
  now = nowSeconds(),
): Map<PendingSend, UserSend> {
  const echoes = userSends(messages);
  const found = new Map<PendingSend, UserSend>();
  // If the same words were sent again, the echo most likely belongs to that. Refused ones can only have been sent since
  // from another device.
  const chances = { refused: 0, takenBack: 1, unknown: 1 } as Partial<Record<SendStep, number>>;
  const shown = sends.filter(({ aside, state }) => !aside && state !== 'untaken');
  const inOrder = highestFirst(shown, (one) => chances[stepOf(one, now)] ?? 2);
  // The same words tell more than the first place in a thread, or a file.
  for (const byWords of [true, false]) {
    for (const send of inOrder) {
      const echo = found.has(send) ? undefined : findEcho(send, echoes, new Set(found.values()), byWords);
      if (echo) found.set(send, echo);
    }
  }
  return found;
}

/**
 * Removes the sends that have arrived; returns the same array if there are none. Their echoes count as messages from before
 * for the others. Each stands above those that were written after it.
 */
export function pruneSends(sends: PendingSend[], messages: ServerMessage[], now = nowSeconds()): PendingSend[] {
  const found = findEchoes(sends, messages, now);
  const echoes = [...found.values()].map(({ id }) => id);
  const lastReply = lastReplyId(messages);
  const kept = sends.filter((send) => {
    if (found.has(send)) return false;
    if (send.aside || send.state === 'untaken' || now <= overdueAt(send)) return true;
    if (send.takenBack) return false;
    if (send.state !== 'sent') return true;
    const hasNewReply = send.lastReply !== undefined && lastReply !== '' && lastReply !== send.lastReply;
    const later = userSends(messages).filter(({ at }) => at > (send.below ?? 0));
    // That may be the reply to a later message, unless the server has accepted this one and has it in other words.
    const isReworded =
      isAccepted(send) && later.some(({ id, at }) => !echoes.includes(id) && !send.before.includes(at));
    const isAnswered = hasNewReply && (!later.length || isReworded);
    return !isAnswered && !(isCommand(send) && isAccepted(send));
  });
  if (kept.length === sends.length) return sends;
  if (!found.size) return kept;
  const times = [...found.values()].map(({ at }) => at);
  return kept.map((send) => {
    const earlier = sends.slice(0, sends.indexOf(send)).flatMap((one) => found.get(one)?.at ?? []);
    const below = earlier.length ? Math.max(send.below ?? 0, ...earlier) : send.below;
    return { ...send, before: [...send.before, ...times], below };
  });
}
