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

/** The terminal's own commands, of which no thread shows all. */
export const isCommand = ({ text }: Pick<PendingSend, 'text'>) => /^[/!]/.test(text);

export const overdueAt = ({ at }: PendingSend) => at + overdueS;

/** Whether a message that was accepted should have shown in its thread by now. */
export const isOverdue = (send: PendingSend, now = nowSeconds()) =>
  send.state === 'sent' && !send.waiting && now > overdueAt(send);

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

/** The ids of the messages that could be taken for the echo of one that is sent now. */
export function latestIds(echoes: UserSend[], now = nowSeconds()): string[] {
  const newest = Math.max(...echoes.map(({ at }) => at));
  return echoes.flatMap(({ id, at }) => (id && (at === newest || at > now - echoWindowS) ? id : []));
}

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
  // What was accepted may arrive at any time.
  const latest = send.state === 'sent' ? Number.POSITIVE_INFINITY : send.at + echoWindowS;
  // The device's and the server's clocks may differ a lot, so the server's own timestamps also decide what is new.
  const newest = send.before.length ? Math.max(...send.before) : (send.newest ?? Number.POSITIVE_INFINITY);
  // Several messages may carry the same second. Sends that an older version has stored know no ids.
  const isNewer = (at: number) => (send.beforeIds ? at >= newest : at > newest);
  const isInTime = (at: number) =>
    send.since !== undefined ? at >= send.since : isNewer(at) || (at > send.at - echoWindowS && at < latest);
  const isKnown = ({ id = '', at }: UserSend) => send.beforeIds?.includes(id) ?? send.before.includes(at);
  // The same words may answer two people.
  const isForOther = ({ replyTo }: UserSend) => replyTo && send.replyTo && replyTo !== send.replyTo.id;
  return echoes.find(
    (echo) =>
      !used.has(echo) && isInTime(echo.at) && !isKnown(echo) && !isForOther(echo) && sendMatchesText(echo, send.text),
  );
}

/** The id of the message that a send has become. */
export const echoOf = (send: PendingSend, messages: ServerMessage[]) =>
  findEcho({ ...send, state: 'sent' }, userSends(messages), new Set())?.id;

/**
 * Removes the sends that have arrived; returns the same array if there are none. Each echo matches one send only,
 * and counts as one from before for the others.
 */
export function pruneSends(sends: PendingSend[], messages: ServerMessage[], now = nowSeconds()): PendingSend[] {
  const echoes = userSends(messages);
  const lastReply = lastReplyId(messages);
  const used = new Set<UserSend>();
  const stays = (send: PendingSend) => {
    if (send.aside || send.state === 'untaken') return true;
    const echo = findEcho(send, echoes, used);
    if (echo) used.add(echo);
    if (echo || !isOverdue(send, now)) return !echo;
    const isAnswered = send.lastReply !== undefined && lastReply !== '' && lastReply !== send.lastReply;
    return !isAnswered && !isCommand(send);
  };
  // If the same words were sent again, the echo most likely belongs to that. Refused ones can only have been sent since
  // from another device.
  const byChance = highestFirst(sends, ({ state, unanswered, takenBack, takingBack }) =>
    state === 'failed' || takenBack || takingBack ? Number(unanswered ?? false) : 2,
  );
  const staying = new Set(byChance.filter(stays));
  const kept = sends.filter((send) => staying.has(send));
  if (kept.length === sends.length) return sends;
  if (!used.size) return kept;
  const times = [...used].map(({ at }) => at);
  const ids = [...used].flatMap(({ id }) => id ?? []);
  return kept.map((send) =>
    send.beforeIds
      ? { ...send, beforeIds: [...send.beforeIds, ...ids] }
      : { ...send, before: [...send.before, ...times] },
  );
}
