/** Sends one event of a stream. */
export type Emit = (event: string, data: unknown) => void;

/**
 * A server-style event stream produced by the page. `start` begins emitting and returns a cleanup function, which runs
 * on abort, when the reader cancels, or when `start` ends the stream.
 */
export function localEventStream(
  start: (emit: Emit, end: () => void) => () => void,
  signal?: AbortSignal | null,
): Response {
  const encoder = new TextEncoder();
  const ended = new AbortController();
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      const end = () => {
        if (ended.signal.aborted) return;
        ended.abort();
        controller.close();
      };
      const emit: Emit = (event, data) => {
        if (ended.signal.aborted) return;
        controller.enqueue(encoder.encode(`event: ${event}\ndata: ${JSON.stringify(data)}\n\n`));
      };
      ended.signal.addEventListener('abort', start(emit, end));
      if (signal?.aborted) end();
      else signal?.addEventListener('abort', end);
    },
    cancel: () => ended.abort(),
  });
  return new Response(body, { headers: { 'Content-Type': 'text/event-stream' } });
}
