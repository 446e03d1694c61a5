/** Puts a job off until the page is drawn next, however often it is asked for before then. After an abort it never runs. */
export function oncePerFrame(job: () => void, signal: AbortSignal): () => void {
  let frame = 0;
  signal.addEventListener('abort', () => cancelAnimationFrame(frame));
  return () => {
    if (signal.aborted) return;
    frame ||= requestAnimationFrame(() => {
      frame = 0;
      job();
    });
  };
}
