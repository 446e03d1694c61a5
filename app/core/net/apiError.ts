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

/** The status that a request failed with; nothing when it never came that far. */
export const statusOf = (error: unknown) => (error instanceof ApiError ? error.status : undefined);

/** How a server answered; some ways of sending have no text for the status. */
export type AnsweredStatus = Pick<Response, 'status'> & Partial<Pick<Response, 'statusText'>>;

/** Why an answer was no success: the server's own words, or else the status. */
export const refusalText = ({ status, statusText }: AnsweredStatus, answer: Record<string, unknown> = {}): string =>
  (typeof answer.error === 'string' && answer.error) || statusText || `HTTP ${status}`;

/** The error of an answer that was no success. */
export const refusal = (answered: AnsweredStatus, answer?: Record<string, unknown>) =>
  new ApiError(refusalText(answered, answer), answered.status, answer);

/** What to tell the user of any failure. */
export const errorText = (error: unknown): string => (error instanceof Error ? error.message : String(error));

export const isAbort = (error: unknown, signal?: AbortSignal | null): boolean =>
  signal?.aborted === true || (error instanceof Error && error.name === 'AbortError');
