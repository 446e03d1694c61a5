import { FileIcon, X } from 'lucide-react';
import { useState } from 'react';
import { isImagePath } from '~/core/model/sharedFiles';
import { sharedFileSrc } from '~/core/native/files/shareIn';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { ListRow } from '~/shell/ui/rows/ListRow';
import type { FailedFile } from './sendFiles';
import { type SharedFile, sizeText } from './sharedItems';

/** A picture of the phone, or a sign for whatever can't be shown. */
function Thumbnail({ path, name, mime }: SharedFile) {
  const [failed, setFailed] = useState(false);
  const src = mime.startsWith('image/') || isImagePath(name) ? sharedFileSrc(path) : '';
  if (!src || failed) return <FileIcon aria-hidden />;
  return <img src={src} alt="" decoding="async" onError={() => setFailed(true)} />;
}

/** The list of files scrolls by itself, and the user waits for what became of them. */
const bringIntoView = (element: HTMLElement | null) => element?.scrollIntoView({ block: 'nearest' });

interface SharedFilesProps {
  files: SharedFile[];
  /** The one that ended the last upload. */
  failed?: FailedFile;
  onRetry: () => void;
  /** Absent once they are no longer the page's. */
  onRemove?: (path: string) => void;
}

/** The files that were shared. One that could not be sent says why, and can be sent again. */
export function SharedFiles({ files, failed, onRetry, onRemove }: SharedFilesProps) {
  const t = useTranslate();
  return (
    <ul>
      {files.map((file) => {
        const { path, name, size } = file;
        return (
          <ListRow
            key={path}
            icon={<Thumbnail {...file} />}
            label={name}
            hint={sizeText(size)}
            end={
              onRemove && (
                <Key look="icon" aria-label={t('composer.removeFile', { name })} onClick={() => onRemove(path)}>
                  <X size="1.1em" aria-hidden />
                </Key>
              )
            }
          >
            {failed?.path === path && (
              <>
                <Note failed>{failed.message}</Note>
                <Key ref={bringIntoView} aria-label={t('share.upload.retryName', { name })} onClick={onRetry}>
                  {t('common.retry')}
                </Key>
              </>
            )}
          </ListRow>
        );
      })}
    </ul>
  );
}
