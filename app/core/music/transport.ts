import { type MusicAnswer, sendMusicAction } from '~/core/api/media/music';
import { logSilentTap } from '~/core/net/log/mediaTrail';
import { createStore } from '~/lib/store';

export type ActionFields = Record<string, unknown>;

/** Sends player actions one at a time. A tap that comes while one is pending only leaves a line in the media trail. */
export function createTransport(request = sendMusicAction, logDropped = logSilentTap) {
  /** The name of the action that waits for its answer; empty when none does. */
  const pending = createStore('');

  /** Resolves to the answer, or to nothing for a dropped tap. Rejects when the action fails. */
  async function send(action: string, fields: ActionFields = {}): Promise<MusicAnswer | undefined> {
    if (pending.get()) {
      const tap = typeof fields.uri === 'string' ? `${action} ${fields.uri}` : action;
      logDropped(tap, `still waiting on the answer to ${pending.get()}`);
      return undefined;
    }
    pending.set(action);
    try {
      return await request(action, fields);
    } finally {
      pending.set('');
    }
  }

  return { pending, send };
}

export type Transport = ReturnType<typeof createTransport>;
