import { demoServerBase } from '~/core/model/buildSettings';
import { requestHooks } from './requestHooks';

/** A server did not answer in time. Unlike an abort, this is a failure that the user is told about. */
export class TimeoutError extends Error {
  override readonly name = 'TimeoutError';

  constructor(readonly ms: number) {
    super(`no answer in ${ms / 1000} s`);
  }
}

/** Whether a request failed because its server took too long. */
export const isTimeout = (error: unknown) => error instanceof Error && error.cause instanceof TimeoutError;

export interface TimedInit extends RequestInit {
  /** How long the answer may take to begin, in ms. */
  limitMs?: number;
  /** A change that does no harm when it is made twice. */
  repeatable?: boolean;
  /** Called with the part of a file that has been sent, from 0 to 1. */
  onProgress?: (fraction: number) => void;
}

const readLimitMs = 20_000;
const changeLimitMs = 30_000;
/** How long the bytes of a file may stand still on their way. */
const stallMs = 60_000;

/** Whether a request may change something, so that it must not be sent twice. */
export const isChange = ({ method = 'GET' }: RequestInit) => method !== 'GET';

/** A signal that aborts with the caller's, or with a `TimeoutError` unless the time is extended. */
function timedSignal(signal: AbortSignal | null | undefined, ms: number) {
  const timeout = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const extend = (ms: number) => {
    clearTimeout(timer);
    timer = setTimeout(() => timeout.abort(new TimeoutError(ms)), ms);
  };
  extend(ms);
  return {
    signal: signal ? AbortSignal.any([signal, timeout.signal]) : timeout.signal,
    extend,
    stop: () => clearTimeout(timer),
  };
}

type TimedSignal = ReturnType<typeof timedSignal>;

/** Sends a file. Only XMLHttpRequest reports progress, which tells a slow upload from one that is stuck. */
const sendFile = (url: string, file: Blob, init: TimedInit, limitMs: number, { signal, extend }: TimedSignal) =>
  new Promise<Response>((resolve, reject) => {
    const request = new XMLHttpRequest();
    const stop = () => request.abort();
    request.open(init.method ?? 'POST', url);
    request.responseType = 'blob';
    new Headers(init.headers).forEach((value, name) => void request.setRequestHeader(name, value));
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      extend(stallMs);
      if (lengthComputable && total > 0) init.onProgress?.(loaded / total);
    };
    request.upload.onload = () => extend(limitMs);
    request.onload = () => {
      const { status, statusText, response } = request;
      const type = request.getResponseHeader('Content-Type');
      resolve(
        new Response(response?.size ? response : null, {
          status,
          statusText,
          headers: type ? { 'Content-Type': type } : {},
        }),
      );
    };
    request.onerror = () => reject(new TypeError('Failed to send the file'));
    request.onabort = () => reject(signal.reason);
    request.onloadend = () => signal.removeEventListener('abort', stop);
    signal.addEventListener('abort', stop);
    request.send(file);
    if (signal.aborted) stop();
  });

/**
 * `fetch` with a time limit until the answer begins; its body may take as long as it needs. A file may take any time to
 * upload, as long as it makes progress.
 */
export async function timedFetch(url: string, init: TimedInit = {}): Promise<Response> {
  const { limitMs = isChange(init) ? changeLimitMs : readLimitMs, onProgress: _, repeatable: __, ...request } = init;
  const isFile = init.body instanceof Blob;
  const timed = timedSignal(init.signal, isFile ? stallMs : limitMs);
  try {
    if (url.startsWith(demoServerBase)) return await requestHooks.demo(url, { ...request, signal: timed.signal });
    if (init.body instanceof Blob) return await sendFile(url, init.body, init, limitMs, timed);
    return await fetch(url, { ...request, signal: timed.signal });
  } catch (error) {
    // Not every browser rejects with the reason of the signal.
    throw timed.signal.aborted ? timed.signal.reason : error;
  } finally {
    timed.stop();
  }
}

/** Reads a body. It may take any time, as long as bytes keep coming: a wait of `ms` ends it with a `TimeoutError`. */
function readBody<T>(
  { body, headers }: Response,
  ms: number,
  read: (response: Response) => Promise<T>,
  onBytes?: (size: number) => void,
): Promise<T> {
  const { signal, extend, stop } = timedSignal(undefined, ms);
  let size = 0;
  const watch = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
    transform(chunk, passed) {
      extend(ms);
      size += chunk.length;
      onBytes?.(size);
      passed.enqueue(chunk);
    },
  });
  return read(new Response(body?.pipeThrough(watch, { signal }), { headers })).finally(stop);
}

export const readText = (response: Response) => readBody(response, readLimitMs, (watched) => watched.text());

/** Reads a file. The browser collects its bytes, because a video may be too big for the page's own memory. */
export const readFile = (response: Response, onBytes?: (size: number) => void) =>
  readBody(response, stallMs, (watched) => watched.blob(), onBytes);

/** A POST of JSON, for the requests that do not go through `apiRequest`. */
export const jsonPost = (body: object, headers?: Record<string, string>) => ({
  method: 'POST',
  headers: { ...headers, 'Content-Type': 'application/json' },
  body: JSON.stringify(body),
});
