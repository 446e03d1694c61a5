/*
 * Runs the dialog in which an attached picture is edited: it loads the picture and, separately,
 * what the server offers, and allows edits once both are there. Presets and described edits go
 * through the one chain that `usePhotoEdits` holds, whose last result is shown beside the
 * original. A result leaves the sheet in one of two ways: `takeResult` hands it to `onUse`, or
 * unmounting reports the chain to `onUnused`. The `isUsed` flag keeps the same result from going
 * both ways.
 */
import { X } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { fetchPhotoEditPresets } from '~/core/api/files/photoEdit';
import { fetchUpload } from '~/core/api/files/uploads';
import { usePageServer } from '~/core/net/pageServer';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useObjectUrl } from '~/lib/dom/useObjectUrl';
import { readStored, writeStored } from '~/lib/storage';
import { cut, emptyIfStill } from '~/lib/text';
import { appendWords } from '~/shell/controls/mic/appendWords';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { Sheet } from '~/shell/overlay/Sheet';
import { Button } from '~/shell/ui/Button';
import { Input } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { type Edit, editedName, type Photo, toPhoto, usePhotoEdits } from './usePhotoEdits';
import './photoEdit.css';

/**
 * The limit in UTF-16 units that the input applies to typing. Dictated words are set by code,
 * which the input doesn't check, so they are cut to it separately.
 */
const maxLength = 500;

interface DescribeEditProps {
  busy: boolean;
  canEdit: boolean;
  /** Resolves to whether the edit was made; the field is emptied then. */
  onApply: (description: string) => Promise<boolean>;
}

/** The form in which the user describes an edit in their own words. */
function DescribeEdit({ busy, canEdit, onApply }: DescribeEditProps) {
  const t = useTranslate();
  const [text, setText] = useState('');
  const submit = async () => {
    // `text` is what the field held on submit, not what it may hold after the wait. A failed edit
    // leaves the field as it is.
    if (await onApply(text.trim())) setText(emptyIfStill(text));
  };
  const label = t('photoEdit.describe');
  return (
    <Form className="photo-edit-describe" busy={busy} onSubmit={submit}>
      <Input
        value={text}
        maxLength={maxLength}
        placeholder={label}
        aria-label={label}
        enterKeyHint="go"
        onChange={(event) => setText(event.target.value)}
      />
      <DictateButton
        keepMarks
        prompt={label}
        onHeard={(words) => setText((typed) => cut(appendWords(typed, words), maxLength))}
      />
      <Key type="submit" disabled={!canEdit || !text.trim()}>
        {t('photoEdit.apply')}
      </Key>
    </Form>
  );
}

function Picture({ photo, alt, testId }: { photo?: Photo; alt: string; testId?: string }) {
  const source = photo?.source;
  // Hooks can't be called conditionally, so a string source or a missing photo passes null here.
  // The string is then used as the address directly, and without any address the frame stays
  // empty.
  const objectUrl = useObjectUrl(source instanceof Blob ? source : null);
  const url = typeof source === 'string' ? source : objectUrl;
  return <div className="photo-edit-frame">{url && <img src={url} alt={alt} data-testid={testId} />}</div>;
}

interface PhotoPairProps {
  original?: Photo;
  result?: Photo;
  /** How many edits led to the result. */
  count: number;
  editing: boolean;
}

/** The original, and beside it the last result once there is one. */
function PhotoPair({ original, result, count, editing }: PhotoPairProps) {
  const t = useTranslate();
  // Before the first result there is one picture without a caption. A result adds the second frame
  // and captions to both. A count of 1 reads as plainly edited, while 3 puts the number into the
  // caption.
  return (
    <div
      className={result ? 'photo-edit-pics two' : 'photo-edit-pics'}
      data-clip-ok="pictures scaled to fit, side by side"
    >
      <figure>
        <Picture photo={original} alt={t('photoEdit.original')} />
        {result && <figcaption>{t('photoEdit.original')}</figcaption>}
      </figure>
      {result && (
        <figure aria-busy={editing}>
          <Picture photo={result} alt={t('photoEdit.edited')} testId="photo-edit-result" />
          <figcaption>{count > 1 ? t('photoEdit.editedN', { count }) : t('photoEdit.edited')}</figcaption>
        </figure>
      )}
    </div>
  );
}

/**
 * A different key here would show the note again on devices that have already had it.
 */
const providerSeenKey = 'mivora.photoEditProviderSeen';

/** Says once per device that the photo goes to an outside service. */
function ProviderNote({ provider }: { provider: string }) {
  const t = useTranslate();
  // Read once per mount, before the effect below stores the flag, so the note stays up until it is
  // closed although it already counts as seen.
  const [shown, setShown] = useState(() => !readStored(providerSeenKey));
  // Being shown is enough: the flag is stored on mount, whether or not the user closes the note.
  useEffect(() => writeStored(providerSeenKey, '1'), []);
  if (!shown) return null;
  return (
    <div className="photo-edit-provider" role="note" data-testid="photo-edit-provider">
      <p>{t('photoEdit.provider', { provider: provider || t('photoEdit.providerUnknown') })}</p>
      <Key look="icon" aria-label={t('common.close')} onClick={() => setShown(false)}>
        <X size="1em" aria-hidden />
      </Key>
    </div>
  );
}

interface PhotoEditSheetProps {
  path: string;
  name: string;
  session?: string;
  /** The server that holds the picture. That of the page edits it. */
  server: string;
  /** The edits to go on with. */
  begun?: Edit[];
  /** Gets the edited picture. If it rejects, the sheet stays open and shows why. */
  onUse: (file: File, edits: Edit[]) => Promise<unknown>;
  /** Called when the sheet goes with edits that weren't used, and the name that their file would have had. */
  onUnused: (edits: Edit[], name: string) => void;
  onClose: () => void;
}

/** Has the server's image model edit an attached picture before it is sent. */
export function PhotoEditSheet(props: PhotoEditSheetProps) {
  const { path, name, session, server, begun, onUse, onUnused, onClose } = props;
  const t = useTranslate();
  const original = useLoad([path, server], (signal) => fetchUpload(path, signal, server).then(toPhoto));
  // The picture is fetched from `server`, but its bytes go to the page's server for editing, and
  // the two may differ.
  const editor = { server: usePageServer(), session };
  const offering = useLoad([session], () => fetchPhotoEditPresets(editor.server, session));
  const offer = offering.data;
  // One load state is shown at a time, and the picture's error comes before that of the offer.
  const failed = original.error ? original : offering;
  const edits = usePhotoEdits(original.data, editor, begun);
  const busy = edits.editing || edits.using;
  // An offer that hasn't loaded is undefined and counts as no, so nothing can be started before
  // both loads are done.
  const canEdit = original.data !== undefined && offer?.available === true;
  // A ref rather than state, because the unmount cleanup must see the value at that moment,
  // without a render in between.
  const isUsed = useRef(false);
  const takeResult = async () => {
    // Set before the wait, since `onUse` may make the caller remove the sheet before the promise
    // settles, and the cleanup would then report a used result as unused. A failed handover resets
    // it, so closing the sheet later still reports the edits.
    isUsed.current = true;
    if (await edits.handOver(name, (file) => onUse(file, edits.all))) onClose();
    else isUsed.current = false;
  };
  // An effect event reads the values of the latest render. A plain function caught by the effect
  // below would know only the edits of the first one.
  const leave = useEffectEvent(() => {
    // Edits passed in as `begun` count too, even if none was added; after a return to the original
    // there is no result and nothing is reported. For "beach.jpg" with a webp result, the name is
    // "beach-edited.webp".
    if (edits.result && !isUsed.current) onUnused(edits.all, editedName(name, edits.result.bytes.type));
  });
  // The empty list makes the cleanup run when the sheet goes, not after each edit.
  useEffect(() => () => leave(), []);

  return (
    <Sheet label={t('photoEdit.title')} className="photo-edit-sheet" testId="photo-edit-sheet" onClose={onClose}>
      {offer?.available && <ProviderNote provider={offer.provider} />}
      <PhotoPair original={original.data} result={edits.result} count={edits.count} editing={edits.editing} />
      {failed.error && <LoadState of={failed} />}
      {offer?.available === false && <Note testId="photo-edit-unavailable">{t('photoEdit.noModel')}</Note>}
      {edits.editing && (
        <div className="photo-edit-running">
          <span className="spinner" aria-hidden />
          <Note>{t('photoEdit.editing')}</Note>
          <Key look="quiet" onClick={edits.cancel}>
            {t('common.cancel')}
          </Key>
        </div>
      )}
      {edits.error && (
        <Note failed testId="photo-edit-error">
          {edits.error}
        </Note>
      )}
      {offer?.available && offer.presets.length > 0 && (
        <fieldset className="photo-edit-presets" aria-label={t('photoEdit.presets')}>
          {offer.presets.map(({ key, label, group }) => (
            <Button
              key={key}
              className="chip pill"
              data-group={group}
              disabled={!canEdit}
              waits={busy}
              onClick={() => void edits.edit({ preset: key })}
            >
              {label}
            </Button>
          ))}
        </fieldset>
      )}
      {offer?.available && offer.describe && (
        <DescribeEdit busy={busy} canEdit={canEdit} onApply={(describe) => edits.edit({ describe })} />
      )}
      <KeyRow>
        {edits.result && (
          <>
            <Key waits={busy} onClick={edits.backToOriginal}>
              {t('photoEdit.backToOriginal')}
            </Key>
            <Key waits={busy} onClick={edits.tryAgain}>
              {t('photoEdit.tryAgain')}
            </Key>
          </>
        )}
        <Key onClick={onClose}>{t('common.cancel')}</Key>
        {edits.result && (
          <Key look="primary" busy={edits.using} waits={busy} data-testid="photo-edit-use" onClick={takeResult}>
            {t(edits.using ? 'photoEdit.using' : 'photoEdit.use')}
          </Key>
        )}
      </KeyRow>
    </Sheet>
  );
}
