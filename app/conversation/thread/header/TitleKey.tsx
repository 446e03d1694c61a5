import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { ActionResult } from '~/core/sessions/changes/attempt';
import { autoRenameThread, renameThread } from '~/core/sessions/changes/rename';
import { isBridgedSession } from '~/core/sessions/ids';
import { useTranslate } from '~/i18n/runtime';
import { RenameSheet } from '~/sessions/naming/RenameSheet';
import type { StatusNote } from '~/shell/notices/useStatusNote';

interface TitleKeyProps {
  session: string;
  title: string;
  /** The person that the thread is a chat with. */
  person?: { id?: string | null; name?: string | null } | null;
  onOpen: () => void;
  onNote: (note: StatusNote) => void;
}

/** A thread's name. It leads to the person of a chat, and lets any other thread be renamed. */
export function TitleKey({ session, title, person, onOpen, onNote }: TitleKeyProps) {
  const t = useTranslate();
  const navigate = useNavigate();
  const [open, setOpen] = useState(false);

  const rename = async (renamed: Promise<ActionResult>) => {
    setOpen(false);
    const { ok, message } = await renamed;
    onNote({ text: message, failed: !ok });
  };
  const press = () => {
    if (person?.id) return void navigate(`/people/${encodeURIComponent(person.id)}`, { state: { name: person.name } });
    onOpen();
    setOpen(true);
  };
  return (
    <>
      <button
        type="button"
        className="title-button"
        title={t(person?.id ? 'people.openCard' : 'thread.rename')}
        onClick={press}
      >
        {title}
      </button>
      {open && (
        <RenameSheet
          title={title}
          local={isBridgedSession(session)}
          onSave={(name) => rename(renameThread(session, name))}
          onAuto={isBridgedSession(session) ? undefined : () => rename(autoRenameThread(session))}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}
