import * as v from 'valibot';
import { askCompanion } from '~/core/phone/companion/bridges';
import { companionVersion } from '~/core/phone/companion/state';
import { forgetPhoneFile, resolvePhoneFile } from '~/core/phone/files';
import { splitSharedFiles } from '~/core/thread/sharedFiles';
import { translate } from '~/i18n/runtime';
import { flag, text } from '~/lib/data/fields';
import { phoneRoomOf } from './roomIds';

export const refuse = (status: number, error: string) => Response.json({ ok: false, error }, { status });

const outcome = v.object({ error: text, queued: flag });

/** Sends through the companion. A message that it only queued counts as sent. */
export async function submit(
  method: 'send' | 'sendMedia' | 'react',
  request: object,
): Promise<{ queued: boolean; refusal?: Response }> {
  const { error, queued } = v.parse(outcome, await askCompanion(method, request));
  return { queued, refusal: error && !queued ? refuse(502, error) : undefined };
}

const sent = (session: string, queued: boolean) =>
  Response.json({ ok: true, session, pane: null, opened: false, submitted: true, queued });

/** Files of messages that were refused halfway. They have arrived, so another try goes on after them. */
const delivered = new Set<string>();

/** Sends files to a phone chat. The first one carries the text and the reply reference. */
async function sendPhoneMedia(
  session: string,
  words: string,
  references: string[],
  replyTo: string,
): Promise<Response> {
  if ((await companionVersion()) < 3) return refuse(400, translate('composer.phoneMediaUpdate'));
  const waiting = references.filter((reference) => !delivered.has(reference));
  const files = await Promise.all(waiting.map(resolvePhoneFile));
  if (files.includes(null)) return refuse(400, translate('composer.phoneFileGone'));
  const room = phoneRoomOf(session);
  let anyQueued = false;
  for (const [at, file] of files.entries()) {
    const reference = waiting[at] ?? '';
    const carried = reference === references[0] ? { caption: words, replyTo } : { caption: '', replyTo: '' };
    const { queued, refusal } = await submit('sendMedia', { room, ...file, ...carried });
    if (refusal) return refusal;
    delivered.add(reference);
    anyQueued ||= queued;
  }
  for (const reference of references) {
    delivered.delete(reference);
    forgetPhoneFile(reference);
  }
  return sent(session, anyQueued);
}

/** Sends a message, which names its files a line each, into a phone chat. */
export async function sendPhoneReply(session: string, message: string, replyTo: string): Promise<Response> {
  const { words, files } = splitSharedFiles(message);
  if (files.length) return sendPhoneMedia(session, words, files, replyTo);
  const { queued, refusal } = await submit('send', { room: phoneRoomOf(session), text: message, replyTo });
  return refusal ?? sent(session, queued);
}
