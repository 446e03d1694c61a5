/*
 * Sends a picked file to the server and shows how far it has got. The running upload is kept in a
 * store outside the component, one entry for each server, so a row that is mounted later finds it
 * again. `send` sets the entry, progress reports update it, and the end clears it, which brings
 * the upload key back. The catalog in the answer is passed on through `take`.
 */
import { Upload, X } from 'lucide-react';
import { type ChangeEvent, useRef } from 'react';
import { uploadPracticeVideo } from '~/core/api/media/practice';
import { isAbort } from '~/core/model/apiError';
import { byServer } from '~/core/net/routing/byServer';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { createStore } from '~/lib/store';
import { usePracticeCatalog } from '~/media/page/mediaContext';
import { useServiceServer } from '~/shell/controls/servers/serviceServer';
import { Button } from '~/shell/ui/Button';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { ProgressBar } from '~/shell/ui/feedback/ProgressBar';
import { Key } from '~/shell/ui/Key';

interface RunningUpload {
  title: string;
  /**
   * Whole percent, rounded down.
   */
  pct: number;
  /**
   * Cancels the request, and also identifies the upload: the updates in `send` compare it to see
   * whether the entry is still theirs.
   */
  stop: AbortController;
}

/** Each server's. It goes on while other tabs and pages are open. */
const uploads = byServer<RunningUpload | undefined>(createStore({}), undefined);

/** Adds a video or a recording from this device; while one is on its way, its progress shows in place of the key. */
export function UploadRow({ waits }: { waits: boolean }) {
  const t = useTranslate();
  const picker = useRef<HTMLInputElement>(null);
  const server = useServiceServer('/practice');
  const upload = uploads.useValue(server);
  const { take } = usePracticeCatalog();
  const sending = useAction();

  const send = async (file: File) => {
    const title = file.name;
    const stop = new AbortController();
    // A late report must neither revive an upload that has ended nor change a newer one, so it
    // counts only while the entry holds this controller. Rounding down turns 0.996 into 99, so 100
    // doesn't show early.
    const onProgress = (fraction: number) =>
      uploads.set(server, (now) => (now?.stop === stop ? { ...now, pct: Math.floor(fraction * 100) } : now));
    // Set before the request starts, so the progress takes the key's place at once and the stop
    // key has something to abort.
    uploads.set(server, { title, pct: 0, stop });
    try {
      const catalog = await take(uploadPracticeVideo(file, onProgress, stop.signal));
      sending.setNote(t('media.practiceAdded', { title: catalog.title || title }));
    } catch (failure) {
      // A stop by the user is no failure and ends in a plain note. Anything else is thrown on to
      // `sending`, which runs this function.
      if (!isAbort(failure)) throw failure;
      sending.setNote(t('media.practiceUploadStopped', { title }));
    } finally {
      // Reached after success, stop and failure alike. Without it the row would stay on the
      // progress display and offer no new upload.
      uploads.set(server, (now) => (now?.stop === stop ? undefined : now));
    }
  };
  const onPicked = ({ target }: ChangeEvent<HTMLInputElement>) => {
    // Read before the field is cleared, as clearing it empties `files` too. With nothing picked
    // this is undefined, and nothing is sent.
    const file = target.files?.[0];
    // Otherwise the same file could not be picked again.
    target.value = '';
    if (file) void sending.run('send', () => send(file), file.name);
  };

  // This return has to stay below all the hooks, since React needs the same ones on every render,
  // with or without an upload.
  if (upload) {
    const stopLabel = t('media.practiceUploadStop');
    return (
      <div className="practice-upload">
        <p className="hint">{t('media.practiceUploading', { title: upload.title, pct: upload.pct })}</p>
        <ProgressBar percent={upload.pct} />
        <Key look="icon" aria-label={stopLabel} title={stopLabel} onClick={() => upload.stop.abort()}>
          <X size="1em" aria-hidden />
        </Key>
      </div>
    );
  }
  // The file field is hidden; the button opens its picker by clicking it through the ref.
  return (
    <>
      <Button className="pill" waits={waits} onClick={() => picker.current?.click()}>
        <Upload size="1.1em" aria-hidden /> {t('media.practiceUploadButton')}
      </Button>
      <input
        ref={picker}
        type="file"
        accept="video/*,audio/*"
        hidden
        data-testid="practice-upload-input"
        onChange={onPicked}
      />
      <ActionNote of={sending} testId="practice-upload-note" />
    </>
  );
}
