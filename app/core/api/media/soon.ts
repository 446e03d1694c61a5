import { ApiError } from '~/core/net/apiError';
import { requestServer } from '~/core/net/routing/route';
import { currentServerBase } from '~/core/pairing/serverBase';
import { translate } from '~/i18n/runtime';

const slowMs = 5_000;

/** The server has not answered yet. It still may. */
export class SlowAnswer extends ApiError {
  constructor(
    path: string,
    readonly answer: Promise<unknown>,
  ) {
    super(translate('settings.slowToAnswer', { server: requestServer(path) ?? currentServerBase() }), 0);
  }
}

/** Rejects with a `SlowAnswer` after 5 s, so that a lost request does not keep the user from pressing again. */
export function soon<T>(path: string, answer: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const slow = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new SlowAnswer(path, answer)), slowMs);
  });
  return Promise.race([answer, slow]).finally(() => clearTimeout(timer));
}
