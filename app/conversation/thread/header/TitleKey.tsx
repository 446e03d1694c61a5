/*
 * Provides the two keys that stand for a thread in its header, its title and its picture. Both
 * take their action from useNameAction, which goes by whether the row has a contact with an id.
 * The picture's key puts a third action before that, for a linked room whose person isn't known
 * yet.
 */
import { type RefObject, useRef } from 'react';
import { useNavigate } from 'react-router';
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { useTranslate } from '~/i18n/runtime';
import { personPath } from '~/people/personPath';
import { ContactAvatar } from '~/shell/controls/avatar/ContactAvatar';
import { Button } from '~/shell/ui/Button';
import { useFittedTitle } from './useFittedTitle';

/** What a tap on a thread's name does: it opens the person's card, or else the rename sheet. */
function useNameAction(onRename: () => void) {
  const t = useTranslate();
  const navigate = useNavigate();
  // A contact without an id has no card to open, so it counts as none and the tap renames.
  const person = useThreadPage().row?.contact;
  if (!person?.id) return { label: t('thread.rename'), run: onRename };
  return {
    label: t('people.openCard'),
    // The name travels along in the navigation state, so the card's page can have it before it
    // loads anything.
    run: () => void navigate(personPath(person.id), { state: { name: person.name } }),
  };
}

interface TitleKeyProps {
  ref: RefObject<HTMLButtonElement | null>;
  /** Shows the whole title rather than what fits in two lines. */
  full: boolean;
  onRename: () => void;
}

export function TitleKey({ ref, full, onRename }: TitleKeyProps) {
  const { title, sealed } = useThreadPage();
  const text = useRef<HTMLSpanElement>(null);
  // The outer ref is the button and the inner one the text in it. What comes back may be shorter
  // than the title, which is why the button's aria-label carries the whole of it.
  const fitted = useFittedTitle(ref, text, title, full);
  const { label, run } = useNameAction(onRename);
  return (
    <Button
      ref={ref}
      className={full ? 'title-button full' : 'title-button'}
      title={sealed ? undefined : label}
      aria-label={title}
      disabled={sealed}
      onClick={run}
    >
      <span ref={text}>{fitted}</span>
    </Button>
  );
}

/** A room's picture. Where the room's person is not a contact yet, it asks who they are. */
export function FaceKey({ onRename }: { onRename: () => void }) {
  const t = useTranslate();
  const { session, title, row, openSheet } = useThreadPage();
  const nameAction = useNameAction(onRename);
  const person = row?.contact;
  const askWho = {
    label: t('thread.roomContactTitle', { name: title }),
    run: () => openSheet({ name: 'roomContact' }),
  };
  // A linked room without a contact id asks who it is, one with an id opens the card, and a room
  // without a link or an id falls back to renaming.
  const { label, run } = row?.link && !person?.id ? askWho : nameAction;
  // The row may hold a null etag, which becomes undefined here for the avatar's prop.
  const picture = row?.avatar && { url: row.avatar.url, etag: row.avatar.etag ?? undefined };
  return (
    <button
      type="button"
      className="thread-face"
      data-testid="thread-face"
      title={label}
      aria-label={label}
      onClick={run}
    >
      {person?.id ? (
        <ContactAvatar id={person.id} name={person.name || title} picture={picture} session={session} />
      ) : (
        <ContactAvatar id={session} name={title} photo={null} picture={picture} session={session} />
      )}
    </button>
  );
}
