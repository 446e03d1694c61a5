import { useId, useRef, useState } from 'react';
import { clearWelcomeNote, readWelcomeNote } from '~/core/pairing/welcomeNote';
import { useTranslate } from '~/i18n/runtime';
import { useBackClose } from '~/shell/overlay/backStack';
import { useFocusInside } from '~/shell/overlay/useFocusInside';
import { Key } from '~/shell/ui/Key';
import './WelcomeNoteDialog.css';

/** What a server had to say when this device paired with it, until the user has read it. */
export function WelcomeNoteDialog() {
  const t = useTranslate();
  const heading = useId();
  const box = useRef<HTMLDivElement>(null);
  const [note, setNote] = useState(readWelcomeNote);
  const onKeyDown = useFocusInside(box, note !== null);
  const close = () => {
    clearWelcomeNote();
    setNote(null);
  };
  useBackClose(note !== null, close);
  if (!note) return null;
  return (
    <div className="welcome-note-scrim" data-testid="welcome-note">
      <div
        ref={box}
        className="welcome-note"
        role="dialog"
        aria-modal="true"
        aria-labelledby={heading}
        onKeyDown={onKeyDown}
      >
        <h2 id={heading}>{note.title}</h2>
        <p>{note.text}</p>
        <Key look="primary" onClick={close} autoFocus>
          {t('pairing.welcomeStart')}
        </Key>
      </div>
    </div>
  );
}
