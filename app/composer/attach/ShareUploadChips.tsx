import { RotateCw, X } from 'lucide-react';
import { isRefused, pendingShare, shareQueue, shareUploads } from '~/core/files/ShareQueue';
import { usePendingFiles } from '~/core/sessions/drafts/box';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';
import './shareUploads.css';

/** The files shared into a box that are still on their way, or have failed. */
export function ShareUploadChips({ draftKey }: { draftKey: string }) {
  const t = useTranslate();
  const pending = usePendingFiles(draftKey);
  // A refused one has no place in the words any more.
  const uploads = useStore(shareUploads).filter(
    (upload) => pending.includes(pendingShare(upload)) || (isRefused(upload) && upload.draftKey === draftKey),
  );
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
