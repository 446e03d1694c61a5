import { post } from '~/core/api/call';
import { requireUploaded, uploadPath } from '~/core/api/files/uploads';
import { ApiError } from '~/core/net/apiError';
import { currentTarget, otherTarget, readAnswer, requireSafeServer } from '~/core/net/request';
import { requestServer } from '~/core/net/routing/route';
import { normalizeBase } from '~/core/pairing/serverBase';
import { translate } from '~/i18n/runtime';
import { practiceCatalog } from './practice';

interface Sending {
  headers: Record<string, string>;
  onProgress: (fraction: number) => void;
  signal?: AbortSignal;
}

/** Uploads a file with progress, which requires XMLHttpRequest. */
function sendWithProgress(url: string, file: File, { headers, onProgress, signal }: Sending): Promise<XMLHttpRequest> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    const stop = () => request.abort();
    request.open('POST', url);
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    request.setRequestHeader('Content-Type', 'application/octet-stream');
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable && total > 0) onProgress(loaded / total);
    };
    request.onload = () => resolve(request);
    request.onerror = () => reject(new ApiError(translate('media.practiceUploadUnreached'), 0));
    request.onabort = () => reject(new DOMException('The upload was stopped.', 'AbortError'));
    request.onloadend = () => signal?.removeEventListener('abort', stop);
    signal?.addEventListener('abort', stop);
    request.send(file);
    if (signal?.aborted) stop();
  });
}

/** Adds a video from this device to the practices, on the server that provides them. */
export async function uploadPracticeVideo(file: File, onProgress: (fraction: number) => void, signal?: AbortSignal) {
  const server = requestServer('/practice');
  const { base, headers } = server ? otherTarget(server) : currentTarget();
  requireSafeServer(base);
  const url = normalizeBase(base) + uploadPath(file.name || 'video');
  const answered = await sendWithProgress(url, file, { headers: headers(base), onProgress, signal });
  const { path } = requireUploaded(answered, await readAnswer(new Response(answered.responseText)));
  onProgress(1);
  const title = file.name.replace(/\.[^.]*$/, '') || undefined;
  return post('/practice', { action: 'add', upload: path, title }, practiceCatalog, { at: server ?? undefined });
}
