/*
 * Lets the user store the present view and search text of the chat list under a name, and go back
 * to them later. SavedViews reads the saved views, the current view and the current query from
 * their stores and opens a sheet over them. Choosing an entry writes its view and query into the
 * chat stores; updating, removing and adding each build a new array and hand the whole of it to
 * saveSavedViews. NewViewForm checks and reports a name, while its parent adds the id, the view
 * and the query.
 */
import { ChevronDown, RefreshCw, X } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { randomUuid } from '~/lib/data/randomUuid';
import { useStore } from '~/lib/store';
import {
  longestViewName,
  mostSavedViews,
  type SavedView,
  sameSavedView,
  savedViews,
  saveSavedViews,
} from '~/lists/model/savedViews';
import { chatsQuery, chatsView } from '~/sessions/chats/chatsView';
import { Sheet } from '~/shell/overlay/Sheet';
import { Field } from '~/shell/ui/Field';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { Pill } from '~/shell/ui/Pill';

interface NewViewFormProps {
  views: SavedView[];
  onSave: (name: string) => void;
  onClose: () => void;
}

function NewViewForm({ views, onSave, onClose }: NewViewFormProps) {
  const t = useTranslate();
  const [typed, setTyped] = useState('');
  // Trimmed before the checks, so a name of blanks counts as empty, and blanks around a name
  // neither get saved nor hide a duplicate.
  const name = typed.trim();
  // Case does not tell names apart: with 'Work' saved, typing ' work ' gives 'work' and is
  // refused.
  const isTaken = views.some((saved) => saved.name.toLowerCase() === name.toLowerCase());
  const isFull = views.length >= mostSavedViews;
  const canSave = name !== '' && !isTaken && !isFull;
  function save(event: FormEvent) {
    // Comes before the check, because a refused submit would otherwise still make the browser load
    // the page anew.
    event.preventDefault();
    if (!canSave) return;
    onSave(name);
    // The name is now handed over to join the saved ones, and leaving it in the field would show
    // the duplicate note for the view just added.
    setTyped('');
  }
  return (
    <form onSubmit={save}>
      <Field
        label={t('chats.savedViewName')}
        value={typed}
        maxLength={longestViewName}
        enterKeyHint="done"
        onChange={({ target }) => setTyped(target.value)}
      />
      {isTaken && <Note>{t('chats.savedViewDuplicate')}</Note>}
      {isFull && <Note>{t('chats.savedViewLimit')}</Note>}
      <KeyRow>
        <Key onClick={onClose}>{t('common.close')}</Key>
        <Key look="primary" type="submit" disabled={!canSave}>
          {t('common.save')}
        </Key>
      </KeyRow>
    </form>
  );
}

/** The key and the sheet with which the user keeps views of the list of chats, and returns to them. */
export function SavedViews() {
  const t = useTranslate();
  const views = useStore(savedViews);
  const view = useStore(chatsView);
  const query = useStore(chatsQuery);
  const [open, setOpen] = useState(false);
  // Starts true, so the failure note stays away until a save has been tried. It then follows the
  // latest save, and one that succeeds removes the note.
  const [kept, setKept] = useState(true);
  const close = () => setOpen(false);
  const store = (next: SavedView[]) => setKept(saveSavedViews(next));
  // Decides both whether the key that opens the sheet is lit and which entry is marked, so the two
  // agree.
  const isCurrent = (saved: SavedView) => sameSavedView(saved, view, query);

  function choose(saved: SavedView) {
    chatsView.set(saved.view);
    chatsQuery.set(saved.query);
    close();
  }
  return (
    <>
      <Pill on={views.some(isCurrent)} aria-haspopup="dialog" onClick={() => setOpen(true)}>
        {t('chats.savedViews')}
        <ChevronDown size="1em" aria-hidden />
      </Pill>
      {open && (
        <Sheet label={t('chats.savedViews')} className="saved-views" onClose={close}>
          <p className="hint">{t('chats.savedViewsHelp')}</p>
          {!kept && <Note failed>{t('chats.savedViewsNotKept')}</Note>}
          {views.length > 0 && (
            <ul>
              {views.map((saved) => (
                <li key={saved.id}>
                  <Key on={isCurrent(saved)} aria-pressed={isCurrent(saved)} onClick={() => choose(saved)}>
                    {saved.name}
                  </Key>
                  <Key
                    look="icon"
                    aria-label={t('chats.savedViewUpdate', { name: saved.name })}
                    onClick={() => store(views.map((one) => (one === saved ? { ...one, view, query } : one)))}
                  >
                    <RefreshCw size="0.9em" aria-hidden />
                  </Key>
                  <Key
                    look="icon"
                    aria-label={t('chats.savedViewRemove', { name: saved.name })}
                    onClick={() => store(views.filter((one) => one !== saved))}
                  >
                    <X size="1em" aria-hidden />
                  </Key>
                </li>
              ))}
            </ul>
          )}
          <NewViewForm
            views={views}
            onSave={(name) => store([...views, { id: randomUuid(), name, view, query }])}
            onClose={close}
          />
        </Sheet>
      )}
    </>
  );
}
