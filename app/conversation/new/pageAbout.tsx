/*
 * Shows which page a new chat is about and lets the user attach that page's screenshot. The hook
 * holds the state and the actions, and the chip draws what the hook returns. The first press
 * uploads the picture and keeps its stored path; later presses just detach or attach that path.
 * Removing the chip stops a running upload, detaches the picture and forgets the page.
 */
import { Camera, X } from 'lucide-react';
import { useRef, useState } from 'react';
import { sendFiles } from '~/composer/attach/sendFiles';
import type { Composer } from '~/composer/useComposer';
import type { NewChatChoices } from '~/core/model/newChatChoices';
import { translate, useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import { pageContextTitle } from '~/shell/ask/pageInView';
import { type PageShot, pageShotFor } from '~/shell/ask/pageShot';
import { useDropFromState } from '~/shell/nav/useDropFromState';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { Button } from '~/shell/ui/Button';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { changeChoices } from './choices';

/** Names the page that the new chat is about, and offers its screenshot. */
export function AboutChip({ about }: { about: PageAbout }) {
  const t = useTranslate();
  const { context, hasShot, attached, busy, note } = about;
  if (!context) return null;
  const what = pageContextTitle(context);
  return (
    <>
      <div className="about-chip" data-testid="about-chip" title={what}>
        <span>{t('ask.about', { what })}</span>
        {hasShot && (
          <Button
            className={classNames('pill', attached && 'on')}
            data-testid="about-shot"
            title={t('ask.shotTitle')}
            aria-pressed={attached}
            waits={busy}
            onClick={about.attachPageShot}
          >
            <Camera size="1.1em" aria-hidden /> {t('ask.shot')}
          </Button>
        )}
        <Key look="icon" data-testid="about-remove" aria-label={t('ask.remove')} onClick={about.remove}>
          <X size="1em" aria-hidden />
        </Key>
      </div>
      {note && (
        <Note failed={note.failed} testId="about-shot-note">
          {note.text}
        </Note>
      )}
    </>
  );
}

/** The screenshot as a file, which may still be being made. */
function shotFile({ picture }: PageShot) {
  // Without its non-digits, the ISO time starts with year, month, day, hour and minute; twelve
  // digits keep these, in UTC, and cut the seconds.
  const name = `screenshot-${new Date().toISOString().replace(/\D/g, '').slice(0, 12)}.jpg`;
  // The name is ready at once while the file is a promise, which rejects with a readable message
  // if no picture could be made.
  const made = picture.then((blob) => {
    if (!blob) throw new Error(translate('ask.shotNone'));
    return new File([blob], name, { type: blob.type || 'image/jpeg' });
  });
  return { name, made };
}

/** The page that the user came from with the ask key, and its screenshot, by its id, as an attachment. */
export function usePageAbout({ about: context, server }: NewChatChoices, shotId: string, composer: Composer) {
  const { draftKey, handle, files } = composer;
  const t = useTranslate();
  const dropFromState = useDropFromState();
  // The initializer runs on the first render only, so the shot stays the same even if the id
  // changes later.
  const [shot] = useState(() => pageShotFor(shotId));
  // Empty until the upload is stored. It outlasts a detach, so attaching again needs no second
  // upload.
  const [path, setPath] = useState('');
  const [note, setNote] = useState<StatusNote | null>(null);
  // Read from the draft's files rather than kept apart, so removing the file elsewhere in the
  // composer also releases the button.
  const attached = useStore(files, (paths) => paths.includes(path));
  const upload = useRef<AbortController>(null);

  // The order of the checks decides what a press does: an attached shot is detached, a stored one
  // is attached again, and only a shot with no path yet is uploaded.
  const attachPageShot = async () => {
    if (attached) return handle.detach(path);
    if (path) return void handle.attach([path]);
    if (!shot) return;
    upload.current = new AbortController();
    const { signal } = upload.current;
    setNote({ text: t('ask.shotSending') });
    const options = { quiet: true, onStored: setPath, signal };
    const why = await sendFiles([shotFile(shot)], { draftKey, server }, options);
    // An aborted upload leaves no failure note, because it was stopped on purpose by `remove`.
    setNote(why && !signal.aborted ? { text: why, failed: true } : null);
  };
  const remove = () => {
    upload.current?.abort();
    setNote(null);
    if (attached) handle.detach(path);
    changeChoices(() => ({ about: undefined }));
    dropFromState('about', 'shot');
  };
  // The one note that hasn't failed is the sending note, so its presence means that an upload is
  // running.
  const busy = note !== null && !note.failed;
  return { context, hasShot: shot !== undefined, attached, busy, note, attachPageShot, remove };
}

export type PageAbout = ReturnType<typeof usePageAbout>;
