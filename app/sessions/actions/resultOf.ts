import { errorText } from '~/core/net/apiError';
import type { ActionResult } from '~/core/sessions/changes/attempt';

/** A plain request as an action's result: the given message, or the error's own text. */
export const resultOf = (request: Promise<unknown>, message: string): Promise<ActionResult> =>
  request.then(
    () => ({ ok: true, message }),
    (error) => ({ ok: false, message: errorText(error) }),
  );
