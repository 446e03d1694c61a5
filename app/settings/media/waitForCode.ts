import { ApiError } from '~/core/model/apiError';
import { toError } from '~/lib/async/toError';
import type { Clock } from '~/lib/time';

interface Deps {
  clock: Pick<Clock, 'after'>;
  /** Asks the server whether the code has been entered. */
  check: () => Promise<{ signed_in: boolean; user: string; interval?: number }>;
  onSignedIn: (user: string) => void;
  /** The server gave no answer, and is asked again; called without an error when it answers. */
  onLost: (error?: Error) => void;
  /** The server refused, which ends the wait. */
  onFailed: (error: Error) => void;
}

const usualSeconds = 5;

const isLost = (error: unknown) => error instanceof ApiError && (error.status === 0 || error.away !== undefined);

/** Checks at the pace the server asks for, until the user has entered the code. Returns a function that stops it. */
export function waitForCode(firstSeconds: number | undefined, { clock, check, ...events }: Deps) {
  let stopped = false;
  let cancelTimer = () => {};

  const checkAfter = (seconds: number) => {
    cancelTimer = clock.after(seconds * 1_000, () =>
      check().then(
        (answer) => {
          if (stopped) return;
          events.onLost();
          if (answer.signed_in) events.onSignedIn(answer.user);
          else checkAfter(answer.interval || seconds);
        },
        (thrown) => {
          if (stopped) return;
          // A phone can lose its connection while the user enters the code in another app, and the server may restart.
          if (!isLost(thrown)) return events.onFailed(toError(thrown));
          events.onLost(toError(thrown));
          checkAfter(seconds);
        },
      ),
    );
  };
  checkAfter(firstSeconds || usualSeconds);

  return () => {
    stopped = true;
    cancelTimer();
  };
}
