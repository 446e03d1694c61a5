/** A server request that failed, with a message fit to show. Status 0 means that no answer came. */
export class ApiError extends Error {
  override readonly name = 'ApiError';

  constructor(
    message: string,
    readonly status: number,
    /** The server's answer, empty when there was none. */
    readonly payload: Record<string, unknown> = {},
  ) {
    super(message);
  }

  /** The credential is no longer good. */
  get badCredential(): boolean {
    return this.status === 401;
  }
}

/** What to tell the user of any failure. */
export const errorText = (error: unknown): string => (error instanceof Error ? error.message : String(error));

export const isAbort = (error: unknown, signal?: AbortSignal | null): boolean =>
  signal?.aborted === true || (error instanceof Error && error.name === 'AbortError');
