import { seenVersion } from '~/core/notices/seen';
import { isSealed } from '~/core/sessions/overrides';
import { chatRowTests } from '~/core/sessions/rowTests';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { useUnheardCount, useUnheardUncounted } from '~/core/sessions/states/unheard';
import { usePendingTitle } from '~/core/sessions/titles';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import type { PersonRooms } from '~/sessions/chats/people';

const tests = chatRowTests({});

/** A row as it stands on this device, with the changes that the servers have not confirmed yet. */
export function useRowFacts(row: SessionRow, person?: PersonRooms) {
  const t = useTranslate();
  const { session } = row;
  const rooms = person?.rooms ?? [row];
  const sealed = useStore(seenVersion, () => rooms.every((room) => isSealed(room.session, room.sealed)));
  const live = useStore(seenVersion, () => tests.live(row));
  const archived = useStore(seenVersion, () => tests.isArchived(row));
  const unread = useStore(seenVersion, () => rooms.some(tests.needsYou));
  const unheardCount = useUnheardCount(session);
  const uncounted = useUnheardUncounted();
  const ownTitle = usePendingTitle(session, row.title_whole || row.title) || session.slice(0, 8);
  const title = sealed ? t('threads.sealedTitle') : person?.name || ownTitle;
  return {
    rooms,
    sealed,
    live,
    archived,
    unread,
    /** Where the servers don't count unheard replies, unread stands in. */
    unheard: unheardCount === undefined ? uncounted && unread : unheardCount > 0,
    title,
    /** What the thread page calls it until it has loaded. */
    pageTitle: person && !sealed ? ownTitle : title,
    recap: sealed ? '' : (row.recap?.text?.trim() ?? ''),
  };
}

export type RowFacts = ReturnType<typeof useRowFacts>;
