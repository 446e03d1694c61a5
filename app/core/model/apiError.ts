import { type TextKey, translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { clip } from '~/lib/text';

/** A failed server request, with a user-facing message. Status 0 means there was no response. */
export class ApiError extends Error {
  override readonly name = 'ApiError';

  constructor(
    message: string,
    readonly status: number,
    /** The server's answer, empty when there was none. */
    readonly payload: Record<string, unknown> = {},
    cause?: unknown,
    /** The address of the server, if that was away. */
    readonly away?: string,
  ) {
    super(message, { cause });
  }
}

/** The code with which the demo answers where it would need a real server. */
export const notInDemoCode = 'not_in_demo';

/** Whether the demo lacks what was asked for. That is neither a failure nor worth a retry. */
export const isNotInDemo = (error: unknown) => error instanceof ApiError && error.payload.code === notInDemoCode;

/** The HTTP status of a failed request; undefined for other errors. */
export const statusOf = (error: unknown) => (error instanceof ApiError ? error.status : undefined);

/**
 * The status with which a server itself has answered a failed request. A proxy that answers for it, as while it restarts, doesn't
 * know what it lacks.
 */
export const refusalStatus = (error: unknown) =>
  error instanceof ApiError && error.away === undefined ? error.status : undefined;

/** Whether a server refused an answer because what was asked is over: answered elsewhere, withdrawn or too old. */
export const isOver = (error: unknown) => [404, 409, 410].includes(statusOf(error) ?? 0);

/**
 * Whether a request failed because the server did not answer, or not readably. That is worth a retry, and a change may
 * have been made all the same. A refusal means that the server lacks the thing, or keeps it to others.
 */
export const hasNoAnswer = ({ error }: { error?: unknown }) =>
  error instanceof ApiError && !(error.status >= 400 && error.status < 500) && !isNotInDemo(error);

/** For `useSaved`: reads what the server holds, unless it has refused the change. */
export const unlessRefused =
  <T>(read: () => Promise<T>) =>
  async (error: Error): Promise<T | undefined> =>
    hasNoAnswer({ error }) ? read() : undefined;

const codeTexts: Record<string, TextKey> = {
  device_expired: 'devices.expiredHere',
  off_network: 'devices.offNetwork',
  no_speakers: 'devices.noSpeakers',
  [notInDemoCode]: 'welcome.notInDemo',
};

/** A response's status; some transports have no status text. */
export type AnsweredStatus = Pick<Response, 'status'> & Partial<Pick<Response, 'statusText'>>;

/** For each response of a proxy: the server that is away, and the text that says so. */
export const awayOf = new WeakMap<object, { base: string; why: string }>();

/** Some servers send a whole log as their reason. */
const longestReason = 300;

/** Why a response failed: by its code, in the server's words, or else the status. */
export function refusalText(answered: AnsweredStatus, answer: Record<string, unknown> = {}): string {
  const { status, statusText } = answered;
  const known = typeof answer.code === 'string' && own(codeTexts, answer.code);
  if (known) return translate(known);
  const error = typeof answer.error === 'string' && answer.error;
  const reason = awayOf.get(answered)?.why || error || (statusText !== 'OK' && statusText);
  return clip(reason || (status < 400 ? translate('settings.unclearAnswer') : `HTTP ${status}`), longestReason);
}

/** The error for a failed response. */
export const refusal = (answered: AnsweredStatus, answer?: Record<string, unknown>) =>
  new ApiError(refusalText(answered, answer), answered.status, answer, undefined, awayOf.get(answered)?.base);

/** The error for an answer that lacks what it should tell, though the request has succeeded. */
export const unclearAnswer = () => refusal({ status: 200 });

/** A user-facing message for any error. */
export const errorText = (error: unknown): string => (error instanceof Error ? error.message : String(error));

export const isAbort = (error: unknown, signal?: AbortSignal | null): boolean =>
  signal?.aborted === true || (error instanceof Error && error.name === 'AbortError');
