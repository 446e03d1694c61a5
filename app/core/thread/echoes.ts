import { isPhoneFileRef } from '~/core/phone/files';
import { splitRefNotes } from '~/core/sessions/drafts/refs';
import { highestFirst } from '~/lib/data/lists';
import { collapseSpaces, withoutSentenceEnd } from '~/lib/text';
import { nowSeconds } from '~/lib/time';
import { messageText } from './messages';
import type { ServerMessage, ShellCommand } from './messageTypes';
import type { PendingSend } from './sends';
import { splitSharedFiles } from './sharedFiles';

const echoWindowS = 900;
/** When nobody believes any more that an accepted message without an echo is on its way, in seconds. */
const overdueS = 5 * 60;
/** The same for one that the server keeps waiting. */
const waitingOverdueS = 6 * 3_600;

/** The terminal's own commands, of which no thread shows all. */
export const isCommand = ({ text }: Pick<PendingSend, 'text'>) => /^[/!]/.test(text);

export const overdueAt = ({ at, waiting }: PendingSend) => at + (waiting ? waitingOverdueS : overdueS);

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
}

export const userSends = (messages: ServerMessage[]): UserSend[] =>
  messages
    .filter(({ role, peer, compacted }) => compacted || (role === 'user' && !peer))
    .map((message) => ({
      id: message.id,
      at: message.at,
      text: message.compacted ? '/compact' : messageText(message),
      command: message.command,
      shell: message.shell,
      hasMedia: message.parts.some(({ type }) => type === 'media'),
      replyTo: message.reply_to?.id,
    }));

/** The agent's newest reply. What people write tells nothing of a message to them. */
export const lastReplyId = (messages: ServerMessage[]) =>
  messages.findLast(({ role, peer, sender }) => role === 'assistant' && !peer && !sender)?.id ?? '';

const isProse = (text: string) => /\p{L}/u.test(text) && !/[`/\\\n\r]/.test(text) && !/^[!$]/.test(text);
const tightBang = (text: string) => text.replace(/^!\s+/, '!');
const quotedReplyPrefix = /^Re:\s*["“”][^"“”]*["“”]\s*[—–-]\s*/;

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
  if (collapseSpaces(send.text.replace(quotedReplyPrefix, '')) === wanted) return true;
  const command = send.command?.text;
  return (
    command !== undefined && [command, `${command} ${send.text}`].some((typed) => collapseSpaces(typed) === wanted)
  );
}

function findEcho(send: PendingSend, echoes: UserSend[], used: Set<UserSend>): UserSend | undefined {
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
  return echoes.find(
    (echo) =>
      !isKnown(echo) && !used.has(echo) && isInTime(echo.at) && !isForOther(echo) && sendMatchesText(echo, send.text),
  );
}

/** The id of the message that a send has become. */
export const echoOf = (send: PendingSend, messages: ServerMessage[]) =>
  findEcho({ ...send, state: 'sent' }, userSends(messages), new Set())?.id;

/**
 * Removes the sends that have arrived; returns the same array if there are none. Each echo matches one send only,
 * and counts as one from before for the others. It stands above those that were written after it.
 */
export function pruneSends(sends: PendingSend[], messages: ServerMessage[], now = nowSeconds()): PendingSend[] {
  const echoes = userSends(messages);
  const lastReply = lastReplyId(messages);
  const found = new Map<PendingSend, UserSend>();
  const stays = (send: PendingSend) => {
    if (send.aside || send.state === 'untaken') return true;
    const echo = findEcho(send, echoes, new Set(found.values()));
    if (echo) found.set(send, echo);
    if (echo || now <= overdueAt(send)) return !echo;
    if (send.takenBack) return false;
    if (send.state !== 'sent') return true;
    const isAnswered = send.lastReply !== undefined && lastReply !== '' && lastReply !== send.lastReply;
    return !isAnswered && !isCommand(send);
  };
  // If the same words were sent again, the echo most likely belongs to that. Refused ones can only have been sent since
  // from another device.
  const chances = { refused: 0, takenBack: 1, unknown: 1 } as Partial<Record<SendStep, number>>;
  const staying = new Set(highestFirst(sends, (send) => chances[stepOf(send, now)] ?? 2).filter(stays));
  const kept = sends.filter((send) => staying.has(send));
  if (kept.length === sends.length) return sends;
  if (!found.size) return kept;
  const times = [...found.values()].map(({ at }) => at);
  return kept.map((send) => {
    const earlier = sends.slice(0, sends.indexOf(send)).flatMap((one) => found.get(one)?.at ?? []);
    const below = earlier.length ? Math.max(send.below ?? 0, ...earlier) : send.below;
    return { ...send, before: [...send.before, ...times], below };
  });
}
