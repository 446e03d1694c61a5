/*
 * Lists the shared files of one box, each with a spinner while it is sent, or with its error and a
 * retry key once it has failed. The rows come from the upload queue, narrowed to this box by its
 * pending files and its refused uploads. The keys act on the queue by upload id, and the list
 * follows the stores.
 */
import { RotateCw, X } from 'lucide-react';
import { isRefused, pendingShare, type ShareUpload, shareQueue, shareUploads } from '~/core/files/ShareQueue';
import { boxOf, useBoxId, usePendingFiles } from '~/core/sessions/drafts/box';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';
import './shareUploads.css';

/** The files shared into a box that are still on their way, or have failed. */
export function ShareUploadChips({ draftKey }: { draftKey: string }) {
  const t = useTranslate();
  const pending = usePendingFiles(draftKey);
  const id = useBoxId(draftKey);
  // A refused one has no place in its words any more, but shows only with them.
  const isRefusedHere = (upload: ShareUpload) =>
    isRefused(upload) && upload.draftKey === draftKey && (upload.words === id || !boxOf(draftKey).has(upload.words));
  // A refused upload from words "a" is hidden while the box shows "b" but still has "a", and shows
  // again once "a" is back or gone.
  const uploads = useStore(shareUploads).filter(
    (upload) => pending.includes(pendingShare(upload)) || isRefusedHere(upload),
  );
  // Stays below the hooks, which React needs called in the same order on every render.
  if (!uploads.length) return null;
  return (
    <ul className="share-uploads" data-testid="share-uploads" aria-live="polite">
      {uploads.map(({ id, file: { name }, error }) => (
        <li key={id} className={error ? 'failed' : undefined}>
          {error ? (
            <>
              <p>
                {t('share.upload.failed', { name })} <small>{error}</small>
              </p>
              <Key look="icon" aria-label={t('share.upload.retryName', { name })} onClick={() => shareQueue.send(id)}>
                <RotateCw size="0.9em" aria-hidden />
              </Key>
            </>
          ) : (
            <>
              <span className="spinner" aria-hidden />
              <p>{t('share.sendingName', { name })}</p>
            </>
          )}
          <Key look="icon" aria-label={t('composer.removeFile', { name })} onClick={() => shareQueue.remove(id)}>
            <X size="1em" aria-hidden />
          </Key>
        </li>
      ))}
    </ul>
  );
}
