import { FileText, Sparkles, X } from 'lucide-react';
import { useState } from 'react';
import { fetchUpload, fetchUploadLink } from '~/core/api/files/uploads';
import { isPhoneFileRef } from '~/core/phone/files';
import { isImagePath } from '~/core/thread/sharedFiles';
import { openBytes, openExternally } from '~/files/openExternally';
import { showInViewer } from '~/files/viewer/viewerItem';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { dotted, showDirectionMarks } from '~/lib/text';
import type { FileChip } from './FileChipList';
import type { SentFile } from './MediaChips';
import { useOpening } from './openSessionPath';
import { pictureThumbnail } from './uploadCache';

async function openUpload({ name, path, server }: SentFile): Promise<void> {
  if (isPhoneFileRef(path)) await openBytes(await fetchUpload(path), name);
  else await openExternally(await fetchUploadLink(path, server), name);
}

function OpenFileKey(file: SentFile) {
  const t = useTranslate();
  const [state, open] = useOpening(() => openUpload(file));
  const note = { idle: '', opening: t('thread.fileOpening'), failed: t('thread.fileOpenFailed') }[state];
  return (
    <button
      type="button"
      className={`file-chip ${state}`}
      data-testid="file-chip-open"
      aria-label={t('composer.openFile', { name: file.name })}
      aria-busy={state === 'opening' || undefined}
      title={state === 'failed' ? note : undefined}
      onClick={open}
    >
      <FileText aria-hidden />
      <span className="file-name">{file.name}</span>
      {note && <small role="status">{note}</small>}
    </button>
  );
}

/** The chip's own picture, or the thumbnail of its path when that names a picture. */
function useChipPicture({ src, path = '' }: FileChip, server: string | null) {
  const thumbnail = useLoad(!src && isImagePath(path) ? [path, server] : null, () => pictureThumbnail(path, server));
  return src || thumbnail.data;
}

export interface PictureFileChipProps {
  chip: FileChip;
  server: string | null;
  onRemove?: () => void;
  onEdit?: () => void;
}

/** A picture that opens in the viewer, or any other file by its name. */
export function PictureFileChip({ chip, server, onRemove, onEdit }: PictureFileChipProps) {
  const t = useTranslate();
  const { name, path, src, note } = chip;
  const picture = useChipPicture(chip, server);
  const [undrawable, setUndrawable] = useState<string>();
  const title = showDirectionMarks(dotted(path || name, note));
  const removeKey = onRemove && (
    <button type="button" className="file-remove" aria-label={t('composer.removeFile', { name })} onClick={onRemove}>
      <X aria-hidden />
    </button>
  );

  if (picture && picture !== undrawable) {
    const editLabel = t('photoEdit.editPhoto', { name });
    const open = async () => {
      // In a thread with many pictures the cache may have revoked this one since it was drawn.
      const fresh = !src && path ? await pictureThumbnail(path, server) : null;
      showInViewer({ src: fresh ?? picture, name, path, server });
    };
    return (
      <li className="file-tile" title={title} data-own-pinch="">
        <button type="button" aria-label={t('composer.openFile', { name })} onClick={open}>
          <img src={picture} alt="" onError={() => setUndrawable(picture)} />
        </button>
        {onEdit && (
          <button
            type="button"
            className="file-edit"
            data-testid="file-chip-edit"
            aria-label={editLabel}
            title={editLabel}
            onClick={onEdit}
          >
            <Sparkles aria-hidden />
          </button>
        )}
        {removeKey}
      </li>
    );
  }
  if (path && !src && !onRemove) {
    return (
      <li title={title}>
        <OpenFileKey name={name} path={path} server={server} />
      </li>
    );
  }
  return (
    <li className="file-chip" title={title}>
      <FileText aria-hidden />
      <span className="file-name">{name}</span>
      {note && <small>{note}</small>}
      {removeKey}
    </li>
  );
}
