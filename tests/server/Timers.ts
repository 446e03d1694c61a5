/** Timers that can all be cancelled at once. */
export class Timers {
  private readonly running = new Set<NodeJS.Timeout>();

  /** Returns a cancel function. */
  after(ms: number, job: () => void): () => void {
    const cancel = this.every(ms, () => {
      cancel();
      job();
    });
    return cancel;
  }

  /** Returns a cancel function. */
  every(ms: number, job: () => void): () => void {
    const timer = setInterval(job, ms).unref();
    this.running.add(timer);
    return () => {
      clearInterval(timer);
      this.running.delete(timer);
    };
  }

  /** Never resolves if the timers are cancelled first, so the code after it does not run. */
  sleep(ms: number): Promise<void> {
    return new Promise((resolve) => this.after(ms, resolve));
  }

  cancelAll(): void {
    for (const timer of this.running) clearInterval(timer);
    this.running.clear();
  }
}
