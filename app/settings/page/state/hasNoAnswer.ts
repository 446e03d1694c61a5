import { ApiError } from '~/core/net/apiError';

/**
 * Whether a load failed because the server did not answer, or not readably. That is worth a retry; a refusal means that
 * the server lacks the setting, or keeps it to others.
 */
export const hasNoAnswer = ({ error }: { error?: Error }) =>
  error instanceof ApiError && !(error.status >= 400 && error.status < 500);
