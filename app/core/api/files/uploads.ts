import * as v from 'valibot';
import { fileLink, readBlob, sendFile } from '~/core/api/raw';
import { isPhoneFileRef, readPhoneFile } from '~/core/cache/phoneFiles';
import { type AnsweredStatus, ApiError, awayOf, refusal } from '~/core/model/apiError';
import { uploadSharedFile } from '~/core/native/files/shareIn';
import { post, withQuery } from '~/core/net/call';
import {
  type Answer,
  parseAnswer,
  readAnswer,
  requireSafeServer,
  retryStatuses,
  routedFetch,
  type Target,
  targetAt,
} from '~/core/net/request';
import { knownMove } from '~/core/net/routing/moved';
import { urlAt } from '~/core/net/routing/route';
import { authHeadersFor, serverNameAt } from '~/core/servers/pairings';
import { currentServerBase, normalizeBase } from '~/core/servers/serverBase';
import { translate } from '~/i18n/runtime';
import { validEntries } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';

const keptUploads = 200;

/** By path, the newest last: the server that an upload went to. Drafts name their files by the path alone. */
export const uploadServers = storedStore('mivora.chat.uploadServers', validEntries(v.string()), {});

export function rememberUpload(path: string, server: string): void {
  const others = Object.entries(uploadServers.get()).filter(([known]) => known !== path);
  uploadServers.set(Object.fromEntries([...others, [path, server]].slice(-keptUploads)));
}

const uploaded = v.looseObject({ /** Where the server keeps the file. */ path: v.string() });
type Uploaded = v.InferOutput<typeof uploaded>;

const uploadPath = (name: string) => withQuery('/upload', { name });

/** An upload has succeeded only if the server returns the file's path. */
function requireUploaded(answered: AnsweredStatus, answer: Answer): Uploaded {
  if (answered.status < 400 && answer.ok !== false && v.is(uploaded, answer)) return answer;
  throw refusal(answered, answer);
}

let underWay = 0;
export const isUploading = () => underWay > 0;

/** Sends a file to the server that holds the thread it is for, or that the user has chosen; else to the current one. */
export async function uploadFile(
  file: File,
  server?: string | null,
  { name = 'file', ...options }: { name?: string; signal?: AbortSignal; onProgress?: (sent: number) => void } = {},
): Promise<Uploaded> {
  const base = server || currentServerBase();
  underWay += 1;
  try {
    // A file that was changed or removed since it was chosen would fail as if the server were away. A removed one may
    // seem to be empty until it is read.
    await (file.size ? file.slice(0, 1) : file).arrayBuffer().catch(() => {
      throw new Error(translate('common.labelled', { label: file.name, value: translate('thread.fileOpenFailed') }));
    });
    const response = await sendFile(uploadPath(file.name || name), file, { ...options, server: base });
    const stored = requireUploaded(response, await readAnswer(response, options.signal));
    rememberUpload(stored.path, base);
    return stored;
  } finally {
    underWay -= 1;
  }
}

/** A file stored on the phone. */
interface PhoneFile {
  path: string;
  name: string;
}

function unreached(error: unknown, server: string): ApiError {
  if (error instanceof ApiError) return error;
  const message = (error as { message?: unknown } | undefined)?.message;
  return new ApiError(String(message || translate('settings.couldNotReach', { server: serverNameAt(server) })), 0);
}

const askLimitMs = 10_000;

/** The shell doesn't say whether the server is away or the file can't be read. The request layer notes the former. */
async function requireAnswer(server: string): Promise<void> {
  const answered = await routedFetch('/me', { limitMs: askLimitMs }, server);
  if (awayOf.has(answered)) throw refusal(answered);
}

/**
 * The shell uploads the file itself, so large files never pass through the page. That bypasses the request layer, so
 * its handling of moved servers is repeated here.
 */
async function sendFromPhone(file: PhoneFile, { base, findMoved }: Target): Promise<Uploaded> {
  let server = base;
  const send = () => uploadSharedFile(file.path, normalizeBase(server) + uploadPath(file.name), authHeadersFor(server));
  const findServer = async () => {
    const moved = await findMoved(server);
    if (!moved) await requireAnswer(server);
    server = moved ?? server;
  };

  requireSafeServer(base);
  const answer = await send()
    .then(
      (first) => (retryStatuses.includes(first.status) ? findServer().then(() => send().catch(() => first)) : first),
      () => findServer().then(send),
    )
    .catch((error) => {
      throw unreached(error, server);
    });
  const stored = requireUploaded(answer, parseAnswer(answer.status < 400, answer.body));
  rememberUpload(stored.path, server);
  return stored;
}

/** Uploads a file stored on the phone, such as one shared by another app. */
export const uploadPhoneFile = (file: PhoneFile, server: string | null = null): Promise<Uploaded> =>
  sendFromPhone(file, targetAt(server));

/** Reads an attached file back, from the server that it was sent to. */
export async function fetchUpload(path: string, signal?: AbortSignal, server?: string | null): Promise<Blob> {
  if (!isPhoneFileRef(path)) return readBlob(withQuery('/upload', { path }), signal, server || undefined);
  const file = await readPhoneFile(path);
  if (!file) throw new ApiError('not on the server', 404);
  return file;
}

/** A temporary URL for an uploaded file. */
export async function fetchUploadLink(path: string, server?: string | null): Promise<string> {
  const base = server || currentServerBase();
  const { url } = await post('/upload/link', { path }, fileLink, { server: base });
  // It may have moved while it was asked.
  return urlAt(url, knownMove(base) ?? base);
}
