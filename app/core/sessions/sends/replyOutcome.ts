import { ApiError, errorText, statusOf } from '~/core/model/apiError';
import { translate } from '~/i18n/runtime';
import { collapseSpaces } from '~/lib/text';
import type { SendFailure, Waiting } from './sends';

/** Why a server keeps a message waiting, if it does. */
export function waitingKind(answer: Record<string, unknown>): Waiting | undefined {
  if (answer.quota) return 'quota';
  if (answer.busy) return 'busy';
  if (answer.held) return 'held';
  if (answer.queued) return answer.driver === 'headless' ? 'queued' : 'queuedPane';
  return undefined;
}

interface SendRefusal extends SendFailure {
  /** The thread continues on another host and is read-only here. */
  frozen: boolean;
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** The error to show for a failed send, and what kind of failure it was. */
export function readRefusal(failure: unknown): SendRefusal {
  const payload = failure instanceof ApiError ? failure.payload : {};
  if (payload.submitted === false) {
    const pane = textOf(payload.pane);
    const error = pane ? translate('thread.typedIntoPane', { pane }) : translate('thread.typedIntoSession');
    return { error, untaken: true, frozen: false };
  }
  const frozen = failure instanceof ApiError && failure.status === 409 && payload.code === 'frozen';
  const owner = frozen ? textOf(payload.owner_error) || textOf(payload.error) : '';
  return { error: owner || errorText(failure), untaken: false, unanswered: statusOf(failure) === 0, frozen };
}

/** The new name that a "/rename" asks for; nothing for any other text. */
export const renameCommand = (text: string) => /^\/rename (.+)$/.exec(collapseSpaces(text))?.[1];
