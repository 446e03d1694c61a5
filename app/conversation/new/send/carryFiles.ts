import { fetchUpload, uploadFile, uploadServers } from '~/core/api/files/uploads';
import { statusOf } from '~/core/net/apiError';
import { phoneBridgesBase } from '~/core/net/request';
import { knownMove } from '~/core/net/routing/moved';
import { threadServer } from '~/core/net/routing/threadServers';
import { isOtherServerInUse } from '~/core/pairing/pairings';
import { baseKeyOf, currentServerBase } from '~/core/pairing/serverBase';
import { isPhoneFileRef, phoneFileRefOfFile, readPhoneFile } from '~/core/phone/files';
import { isPhoneSession } from '~/core/sessions/ids';
import { baseName, joinSharedFiles, splitSharedFiles } from '~/core/thread/sharedFiles';
import { translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

const uploadedTo = (path: string) => own(uploadServers.get(), path);

/** The other server that holds an attached file; null for the current one, which is also assumed when none is known. */
export function fileServer(path: string): string | null {
  const base = uploadedTo(path) ?? '';
  return knownMove(base) ?? (isOtherServerInUse(base) ? base : null);
}

/** The file itself; null for a path that may well be one of the receiving server's own. */
async function readFile(path: string): Promise<File | null> {
  if (isPhoneFileRef(path)) {
    const held = await readPhoneFile(path);
    if (!held) throw new Error(translate('composer.phoneFileGone'));
    return held;
  }
  try {
    return new File([await fetchUpload(path, undefined, fileServer(path))], baseName(path));
  } catch (error) {
    if (statusOf(error) === 404 && !uploadedTo(path)) return null;
    throw error;
  }
}

const keyOf = (server: string | null) => baseKeyOf(server ?? currentServerBase());

async function copyFile(path: string, to: string | null, showStatus: (text: string) => void): Promise<string> {
  const from = isPhoneFileRef(path) ? phoneBridgesBase : fileServer(path);
  if (keyOf(from) === keyOf(to)) return path;
  showStatus(translate('composer.sendingFile', { name: baseName(path) }));
  const file = await readFile(path);
  if (!file) return path;
  return to === phoneBridgesBase ? phoneFileRefOfFile(file) : (await uploadFile(file, to)).path;
}

/**
 * An attached file's path means something only to the server that holds it. Copies the files of a message to the server
 * that the message goes to (null for the current one), and returns the message with their new paths.
 */
export async function carryFiles(message: string, to: string | null, showStatus: (text: string) => void) {
  const { words, files } = splitSharedFiles(message);
  const copies: string[] = [];
  for (const path of files) copies.push(await copyFile(path, to, showStatus));
  return joinSharedFiles(words, copies);
}

/** The same for a message to an existing thread. A chat that the phone bridges has no server; it takes the files itself. */
export const carryFilesToThread = (message: string, session: string, showStatus: (text: string) => void) =>
  carryFiles(message, isPhoneSession(session) ? phoneBridgesBase : threadServer(session), showStatus);
