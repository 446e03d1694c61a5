import { startTextChat, type TextOption } from '~/core/api/people/contacts';
import { threadPath } from '~/core/links/threadPath';
import { useAction } from '~/lib/async/useAction';
import { useNavigateWhileMounted } from '~/shell/nav/useNavigateWhileMounted';
import { textWayKey } from './textWays';

/** Opens the chat with a person on one way, starting it where there is none. `starting.running` is that way's key. */
export function useOpenTextWay(person: { id: string; name: string }, { replace = false } = {}) {
  const navigate = useNavigateWhileMounted();
  const starting = useAction();
  const show = (session: string, title = '') =>
    navigate(threadPath(session), { replace, state: { title: title || person.name } });

  const open = (way: TextOption) => {
    if (way.room) return void show(way.room);
    void starting.run(textWayKey(way), async () => {
      const { session, title } = await startTextChat(person.id, way.service, way.address);
      await show(session, title);
    });
  };
  return { open, starting };
}
