import { ApiError } from '~/core/model/apiError';
import { logSilentTap } from '~/core/native/mediaTrail';
import { shownServer } from '~/core/net/routing/serviceServers';
import { serverNameAt } from '~/core/servers/pairings';
import { translate } from '~/i18n/runtime';
import { createStore } from '~/lib/store';
import type { MusicAnswer } from './music';

const slowMs = 5_000;

/** The server has not answered yet. It still may. */
export class SlowAnswer extends ApiError {
  constructor(
    path: string,
    readonly answer: Promise<unknown>,
  ) {
    const server = serverNameAt(shownServer(path));
    super(translate('settings.slowToAnswer', { server }), 0);
  }
}

/**
 * Rejects with a `SlowAnswer` after 5 s, so that a lost request does not keep the user from pressing again. The answer may
 * still come, so what follows from it is a part of the promise.
 */
export function soon<T>(path: string, answer: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const slow = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new SlowAnswer(path, answer)), slowMs);
  });
  return Promise.race([answer, slow]).finally(() => clearTimeout(timer));
}

export type ActionFields = Record<string, unknown>;
type SendAction = (action: string, fields: ActionFields) => Promise<MusicAnswer>;

/** After these the same track plays, so a position in it can wait for them. */
const actionsWithinTrack = ['seek', 'seek-by', 'pause', 'resume'];

/**
 * Sends player actions one at a time. A tap that comes while one is pending only leaves a line in the media trail, but
 * the latest seek is sent next. `request` decides how long an answer may take.
 */
export function createTransport(request: SendAction, logDropped = logSilentTap) {
  /** The name of the action that waits for its answer; empty when none does. */
  const pending = createStore('');
  let nextSeek: { fields: ActionFields; resolve: (answer?: Promise<MusicAnswer>) => void } | undefined;

  /** Whether an action is sent now or next. */
  const accepts = (action: string) =>
    !pending.get() || (action === 'seek' && actionsWithinTrack.includes(pending.get()));

  async function run(action: string, fields: ActionFields): Promise<MusicAnswer> {
    pending.set(action);
    try {
      return await request(action, fields);
    } finally {
      const seek = nextSeek;
      nextSeek = undefined;
      pending.set('');
      seek?.resolve(run('seek', seek.fields));
    }
  }

  /** Resolves to the answer, or to nothing for a dropped tap. Rejects when the action fails. */
  async function send(action: string, fields: ActionFields = {}): Promise<MusicAnswer | undefined> {
    if (!pending.get()) return run(action, fields);
    if (accepts(action)) {
      nextSeek?.resolve();
      return new Promise((resolve) => {
        nextSeek = { fields, resolve };
      });
    }
    const tap = typeof fields.uri === 'string' ? `${action} ${fields.uri}` : action;
    logDropped(tap, `still waiting on the answer to ${pending.get()}`);
    return undefined;
  }

  return { pending, accepts, send };
}

export type Transport = ReturnType<typeof createTransport>;
