import { FileText, Film, Play, Sparkles, Square, X } from 'lucide-react';
import { useState } from 'react';
import { fetchUpload, fetchUploadLink } from '~/core/api/files/uploads';
import { isPhoneFileRef } from '~/core/cache/phoneFiles';
import { isAudioClipPath, toggleClip, usePlayingClip } from '~/core/files/clips';
import { isImagePath, isVideoPath } from '~/core/model/sharedFiles';
import { usePageServer } from '~/core/net/pageServer';
import { openWhenFetched } from '~/files/openWhenFetched';
import { type SavedTo, savedTexts } from '~/files/savedTexts';
import { PlayMark } from '~/files/video/PlayMark';
import { showInViewer } from '~/files/viewer/viewerItem';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { dotted, showDirectionMarks } from '~/lib/text';
import { Button } from '~/shell/ui/Button';
import type { FileChip } from './fileChip';
import { useOpening } from './openSessionPath';
import { pictureThumbnail, videoLinkFor } from './uploadCache';
import './files.css';

/** A file that has been sent, and the server that holds it. */
interface SentFile {
  name: string;
  path: string;
  server: string;
}

/** A video's first frame, which opens the viewer. Until the server has given a link it is a key that asks again. */
function VideoChip({ name, path, server }: SentFile) {
  const t = useTranslate();
  const load = useLoad([path, server], () => videoLinkFor(path, server));
  const link = load.data;
  const [, open] = useOpening(async ({ isAwaited }) => {
    // The link may have lapsed while the chip was on screen.
    const video = await videoLinkFor(path, server).catch(() => link);
    if (isAwaited()) showInViewer({ src: '', name, video });
  });
  if (!link) {
    return (
      <li className={load.loading ? 'awaits-picture' : undefined} title={showDirectionMarks(path)}>
        <Button className="file-chip" waits={load.loading} onClick={load.reload}>
          <Film aria-hidden />
          <span className="file-name">{name}</span>
        </Button>
      </li>
    );
  }
  return (
    <li className="file-tile" title={showDirectionMarks(path)} data-own-pinch="">
      <button type="button" data-testid="video-chip" aria-label={t('composer.playVideo', { name })} onClick={open}>
        <video src={`${link}#t=0.1`} muted playsInline preload="metadata" disablePictureInPicture tabIndex={-1} />
        <PlayMark />
      </button>
    </li>
  );
}

/** A key that plays a sound, or stops it. */
function AudioClipChip({ name, path, server }: SentFile) {
  const t = useTranslate();
  const playing = usePlayingClip() === path;
  const Icon = playing ? Square : Play;
  return (
    <li className={playing ? 'on' : undefined} title={showDirectionMarks(path)}>
      <button
        type="button"
        className="file-chip"
        data-testid="audio-chip"
        aria-label={`${t(playing ? 'thread.stopClip' : 'thread.playClip')} ${name}`}
        aria-pressed={playing}
        onClick={() => toggleClip(path, server)}
      >
        <Icon aria-hidden fill="currentColor" />
        <span className="file-name">{name}</span>
      </button>
    </li>
  );
}

function OpenFileKey({ name, path, server }: SentFile) {
  const t = useTranslate();
  const [savedTo, setSavedTo] = useState<SavedTo>();
  const [state, open] = useOpening(async ({ isAwaited }) => {
    const file = isPhoneFileRef(path) ? fetchUpload(path) : fetchUploadLink(path, server);
    setSavedTo(await openWhenFetched(file, isAwaited, { name }));
  });
  const saved = savedTo && savedTexts[savedTo];
  const note = { idle: saved && t(saved), opening: t('thread.fileOpening'), failed: t('thread.fileOpenFailed') }[state];
  return (
    <button
      type="button"
      className={`file-chip ${state}`}
      data-testid="file-chip-open"
      aria-label={t('composer.openFile', { name })}
      aria-busy={state === 'opening' || undefined}
      title={state === 'failed' ? note : undefined}
      onClick={open}
    >
      <FileText aria-hidden />
      <span className="file-name">{name}</span>
      {note && <small role="status">{note}</small>}
    </button>
  );
}

/** The chip's own picture, or the thumbnail of its path when that names a picture. */
function useChipPicture({ src, path = '' }: FileChip, server: string) {
  const thumbnail = useLoad(!src && isImagePath(path) ? [path, server] : null, () => pictureThumbnail(path, server));
  return { picture: src || thumbnail.data, loading: thumbnail.loading };
}

interface PictureFileChipProps {
  chip: FileChip;
  server: string;
  onRemove?: () => void;
  onEdit?: () => void;
}

/** A picture that opens in the viewer, or any other file by its name. */
function PictureFileChip({ chip, server, onRemove, onEdit }: PictureFileChipProps) {
  const t = useTranslate();
  const { name, path, src, note } = chip;
  const { picture, loading } = useChipPicture(chip, server);
  const [undrawable, setUndrawable] = useState<string>();
  const [, open] = useOpening(async ({ isAwaited }) => {
    // In a thread with many pictures the cache may have revoked this one since it was drawn.
    const fresh = !src && path ? await pictureThumbnail(path, server).catch(() => null) : null;
    if (isAwaited()) showInViewer({ src: fresh ?? picture ?? '', name, path, server });
  });
  const title = showDirectionMarks(dotted(path || name, note));
  const removeKey = onRemove && (
    <button type="button" className="file-remove" aria-label={t('composer.removeFile', { name })} onClick={onRemove}>
      <X aria-hidden />
    </button>
  );

  if (picture && picture !== undrawable) {
    const editLabel = onEdit && t('photoEdit.editPhoto', { name });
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
      <li className={loading ? 'awaits-picture' : undefined} title={title}>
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

interface FileChipListProps {
  chips: FileChip[];
  /** `in-message` or `in-composer`. */
  className?: string;
  /** The server that holds the files, if that is not the page's. */
  server?: string;
  /** Given in a composer: each chip gets a remove key. */
  onRemove?: (key: string) => void;
  /** Each picture for which `canEdit` holds gets an edit key. */
  onEdit?: (key: string) => void;
  canEdit?: (key: string) => boolean;
}

function FileChipEntry(props: PictureFileChipProps) {
  const { server, onRemove } = props;
  const chip = { ...props.chip, name: showDirectionMarks(props.chip.name) };
  const { name, path, src } = chip;
  if (path && !src && !onRemove) {
    if (isAudioClipPath(path)) return <AudioClipChip name={name} path={path} server={server} />;
    // No server can give a link to a file that only this page holds.
    if (isVideoPath(path) && !isPhoneFileRef(path)) return <VideoChip name={name} path={path} server={server} />;
  }
  return <PictureFileChip {...props} chip={chip} />;
}

/** The files of a message, or of the one that is being written. */
export function FileChipList({ chips, className = '', server, onRemove, onEdit, canEdit }: FileChipListProps) {
  const page = usePageServer();
  if (!chips.length) return null;
  return (
    <ul className={`file-chips ${className}`.trim()}>
      {chips.map((chip) => (
        <FileChipEntry
          key={chip.key}
          chip={chip}
          server={chip.server ?? server ?? page}
          onRemove={onRemove && (() => onRemove(chip.key))}
          onEdit={onEdit && (!canEdit || canEdit(chip.key)) ? () => onEdit(chip.key) : undefined}
        />
      ))}
    </ul>
  );
}
