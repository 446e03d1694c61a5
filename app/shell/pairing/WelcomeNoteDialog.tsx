import { useId, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { clearWelcomeNote, readWelcomeNote } from '~/core/pairing/pair/storeAnswer';
import { useTranslate } from '~/i18n/runtime';
import { useFocusInside } from '~/shell/focus/useFocusInside';
import { useBackClose } from '~/shell/overlay/backStack';
import { Key } from '~/shell/ui/Key';
import './WelcomeNoteDialog.css';

/** Shows the welcome text that a server sent at pairing, until the user confirms it. */
export function WelcomeNoteDialog() {
  const t = useTranslate();
  const heading = useId();
  const box = useRef<HTMLDivElement>(null);
  const [note, setNote] = useState(readWelcomeNote);
  useFocusInside(box, note !== null);
  const close = () => {
    clearWelcomeNote();
    setNote(null);
  };
  // Escape and Back only hide the note: it stays stored until its button is pressed.
  useBackClose(note !== null, () => setNote(null));
  if (!note) return null;
  return createPortal(
    <div className="welcome-note-scrim" data-testid="welcome-note" data-never-inert>
      <div ref={box} className="welcome-note" role="dialog" aria-modal="true" aria-labelledby={heading}>
        <h2 id={heading}>{note.title}</h2>
        <p>{note.text}</p>
        <Key look="primary" onClick={close} autoFocus>
          {t('pairing.welcomeStart')}
        </Key>
      </div>
    </div>,
    document.body,
  );
}
