import { uploadAndKeep } from '~/composer/attach/attachTarget';
import { fetchUpload, uploadServers } from '~/core/api/files/uploads';
import { isPhoneFileRef, phoneFileRefOfFile, readPhoneFile } from '~/core/cache/phoneFiles';
import { statusOf } from '~/core/model/apiError';
import { isPhoneSession } from '~/core/model/ids';
import { baseName, isPendingFile, joinSharedFiles, splitSharedFiles } from '~/core/model/sharedFiles';
import { phoneBridgesBase } from '~/core/net/request';
import { isSameServer } from '~/core/net/routing/byServer';
import { knownMove } from '~/core/net/routing/moved';
import { serverOf } from '~/core/net/routing/threadServers';
import { pairingAt } from '~/core/servers/pairings';
import { currentServerBase } from '~/core/servers/serverBase';
import { translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

const uploadedTo = (path: string) => own(uploadServers.get(), path);

/** The server that holds an attached file; by default the current one if none is known or paired any more. */
export function fileServer(path: string, otherwise = currentServerBase()): string {
  const base = uploadedTo(path) ?? '';
  const address = knownMove(base) ?? base;
  return pairingAt(address) ? address : otherwise;
}

/** The file itself; null for a path that may well be one of the receiving server's own. */
async function readFile(path: string): Promise<File | null> {
  if (isPhoneFileRef(path)) {
    const held = await readPhoneFile(path);
    if (!held) throw new Error(translate('composer.phoneFileGone'));
    return held;
  }
  try {
    const bytes = await fetchUpload(path, undefined, fileServer(path));
    return new File([bytes], baseName(path), { type: bytes.type });
  } catch (error) {
    if (statusOf(error) === 404 && !uploadedTo(path)) return null;
    throw error;
  }
}

async function copyFile(path: string, to: string, showStatus: (text: string) => void, otherwise?: string) {
  const from = isPhoneFileRef(path) ? phoneBridgesBase : fileServer(path, otherwise);
  if (isPendingFile(path) || isSameServer(from, to)) return path;
  showStatus(translate('composer.sendingFile', { name: baseName(path) }));
  const file = await readFile(path);
  if (!file) return path;
  return to === phoneBridgesBase ? phoneFileRefOfFile(file) : uploadAndKeep(file, to);
}

/**
 * An attached file's path means something only to the server that holds it. Copies the files of a message to the server
 * that the message goes to, and returns the message with their new paths.
 */
export async function carryFiles(
  message: string,
  to: string,
  showStatus: (text: string) => void,
  otherwise?: string,
): Promise<string> {
  const { words, files } = splitSharedFiles(message);
  const copies: string[] = [];
  for (const path of files) copies.push(await copyFile(path, to, showStatus, otherwise));
  return joinSharedFiles(words, copies);
}

/** Who gets the files of a thread. A chat that the phone bridges has no server; it takes them itself. */
const holderOf = (session: string) => (isPhoneSession(session) ? phoneBridgesBase : serverOf(session));

/** Copies the files of a message to where an existing thread needs them. */
export const carryFilesToThread = (message: string, session: string, showStatus: (text: string) => void) =>
  carryFiles(message, holderOf(session), showStatus);

/**
 * Copies the files of a thread's own message that are elsewhere: the thread may have moved to another server since they were
 * attached, or the words come from another chat.
 */
export const followThread = (message: string, session: string, showStatus: (text: string) => void) =>
  carryFiles(message, holderOf(session), showStatus, holderOf(session));
