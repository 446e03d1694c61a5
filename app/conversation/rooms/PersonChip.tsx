/*
 * Shows a badge with the name of the contact linked to a room, and a menu that leads to the
 * contact's page or to another of their rooms. The caller passes just the session; the rows come
 * from the shared targets store, which an effect on mount asks to be loaded. The person is derived
 * from those rows on every render, so the badge follows the store and is absent while the row is
 * missing or unlinked.
 */
import { UserRound } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { isOnServer } from '~/core/api/conversations/refs';
import type { SessionRow } from '~/core/model/sessionRow';
import { threadPath } from '~/core/net/links/threadLinks';
import { usePageServer } from '~/core/net/pageServer';
import { loadCachedTargets, targetsStore } from '~/core/sessions/cachedLists';
import { isRoom, personIdOf, rowNetworkName } from '~/core/sessions/rows/rowKinds';
import { isUnread } from '~/core/sessions/rows/rowTests';
import { useTranslate } from '~/i18n/runtime';
import { highestFirst } from '~/lib/data/lists';
import { useStore } from '~/lib/store';
import { personPath } from '~/people/personPath';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import './rooms.css';

interface RoomPerson {
  id: string;
  name: string;
  /** All rooms linked to the same contact, the most recently active first. */
  rooms: SessionRow[];
}

/** The contact that a room is linked to; null for other threads and for unlinked rooms. */
function roomPerson(rows: SessionRow[], session: string, server: string): RoomPerson | null {
  const row = rows.find((one) => one.session === session);
  // A missing row and a thread that is no room both give an empty id, so one test below covers
  // them together with an unlinked room.
  const id = row && isRoom(row) ? personIdOf(row) : '';
  if (!id) return null;
  // Another server may use the id for somebody else.
  const isTheirs = (one: SessionRow) => isRoom(one) && personIdOf(one) === id && isOnServer(one.session, server);
  const rooms = rows.filter(isTheirs);
  // The time of the recap wins over the row's own: with a recap at 500 and `at` 900, a room is
  // ranked by 500. A row with neither counts as 0 and goes last.
  return {
    id,
    name: row?.contact?.name ?? '',
    rooms: highestFirst(rooms, ({ recap, at }) => recap?.at ?? at ?? 0),
  };
}

/** A room's person, with a menu that opens their card or another of their chats. */
export function PersonChip({ session }: { session: string }) {
  const t = useTranslate();
  const navigate = useNavigate();
  const chip = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const server = usePageServer();
  useEffect(() => void loadCachedTargets(), []);
  const person = roomPerson(useStore(targetsStore)?.sessions ?? [], session, server);
  // This return has to stay below the hooks above, since React needs them called in the same order
  // on every render.
  if (!person) return null;
  const { id, name, rooms } = person;
  const label = t('people.theirRooms', { name });

  const openCard = () => {
    setOpen(false);
    void navigate(personPath(id, server), { state: { name } });
  };
  // Picking the current room merely closes the menu. Another room replaces the history entry, so
  // Back does not step through the rooms visited this way, while the card above is pushed and Back
  // returns here.
  const switchTo = (room: SessionRow) => {
    setOpen(false);
    if (room.session !== session)
      void navigate(threadPath(room.session), { replace: true, state: { title: room.title } });
  };
  // The count includes the current room, so three linked rooms show 3. With one room there is
  // neither a count nor a list, and the menu holds the card item alone.
  return (
    <>
      <button
        ref={chip}
        type="button"
        className="badge person-chip"
        data-testid="person-chip"
        title={label}
        aria-haspopup="menu"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        <UserRound size="1em" aria-hidden />
        <span>{name}</span>
        {rooms.length > 1 && <b>{rooms.length}</b>}
      </button>
      {open && (
        <PopoverMenu anchor={chip} align="left" label={label} className="person-menu" onClose={() => setOpen(false)}>
          <MenuItem data-testid="person-card" onClick={openCard}>
            {t('people.openCard')}
          </MenuItem>
          {rooms.length > 1 && (
            <fieldset>
              <legend className="hint">{t('people.rooms')}</legend>
              {rooms.map((room) => (
                <MenuItem key={room.session} chosen={room.session === session} onClick={() => switchTo(room)}>
                  {rowNetworkName(room)}
                  {room.session !== session && isUnread(room) && (
                    <span className="unread-dot" role="img" aria-label={t('threads.newReply')} />
                  )}
                </MenuItem>
              ))}
            </fieldset>
          )}
        </PopoverMenu>
      )}
    </>
  );
}
