import { fetchTextOptions, startTextChat, type TextOption, type TextOptions } from '~/core/api/people/contacts';
import { statusOf } from '~/core/model/apiError';
import { isBridgedSession } from '~/core/model/ids';
import { threadPath } from '~/core/net/links/threadLinks';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { useFollow } from '~/shell/notices/useFollow';

/** Identifies one way to text a person. */
export const textWayKey = ({ service, address }: Pick<TextOption, 'service' | 'address'>) => `${service} ${address}`;

/** Whether a way has a chat already, or the server can start one. */
export const canUseWay = (way: TextOption, ways: TextOptions) => Boolean(way.room) || ways.can_start;

/** The ways to text a server's contact: null without one, while loading and after a failure. */
export function useTextWays(contact: { id: Id } | null | undefined, server: string) {
  const id = contact ? String(contact.id) : null;
  const load = useLoad(id && [id, serverKeyAt(server)], (signal) => fetchTextOptions(id ?? '', { signal, server }));
  const { data, error, reload } = load;
  return { ways: data ?? null, error: error?.message ?? '', isGone: statusOf(error) === 404, reload, load };
}

interface OpenOptions {
  /** The server that the person is a contact of. */
  server: string;
  replace?: boolean;
  /** Called once the chat is there, and before it shows. */
  carry?: (session: string) => Promise<void>;
}

/** Opens the chat with a person on one way, starting it where there is none. `starting.running` is that way's key. */
export function useOpenTextWay(person: { id: Id; name: string }, { server, replace = false, carry }: OpenOptions) {
  const t = useTranslate();
  const follow = useFollow();
  const starting = useAction();
  const open = (way: TextOption) => {
    const followed = follow();
    const start = async () => {
      const { session, title } = way.room
        ? { session: way.room, title: '' }
        : await startTextChat(person.id, way.service, way.address, { server });
      if (!isBridgedSession(session)) rememberThreadServer(session, server);
      await carry?.(session);
      const state = { title: title || person.name };
      followed.goTo({ path: threadPath(session), replace, state, offer: t('newChat.ready', { words: state.title }) });
    };
    void starting.run(textWayKey(way), start, person.name);
  };
  return { open, starting };
}
