/*
 * Sends a video in two steps: the file goes up first, then its returned path is posted to add it
 * to the practices. Both steps use one server, chosen beforehand.
 */
import { post } from '~/core/api/call';
import { uploadFile } from '~/core/api/files/uploads';
import { ApiError, statusOf } from '~/core/net/apiError';
import { requestServer } from '~/core/net/routing/route';
import { currentServerBase } from '~/core/pairing/serverBase';
import { translate } from '~/i18n/runtime';
import { practiceCatalog } from './practice';

/** Adds a video from this device to the practices, on the server that provides them. */
export async function uploadPracticeVideo(file: File, onProgress: (sent: number) => void, signal?: AbortSignal) {
  const at = requestServer('/practice') ?? currentServerBase();
  const { path } = await uploadFile(file, at, { name: 'video', onProgress, signal }).catch((error) => {
    // Status 0 gets the upload message only if a server was chosen; other errors pass unchanged.
    throw statusOf(error) === 0 && at ? new ApiError(translate('media.practiceUploadUnreached'), 0) : error;
  });
  onProgress(1);
  // Drops only the last extension: "a.b.mp4" gives "a.b", while ".mp4" leaves no title.
  const title = file.name.replace(/\.[^.]*$/, '') || undefined;
  return post('/practice', { action: 'add', upload: path, title }, practiceCatalog, { at });
}
