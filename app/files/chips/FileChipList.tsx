import { useContext } from 'react';
import { isAudioClipPath } from '~/core/files/clips';
import { threadServer } from '~/core/net/routing/threadServers';
import { isPhoneFileRef } from '~/core/phone/files';
import { baseName, isVideoPath } from '~/core/thread/sharedFiles';
import { showDirectionMarks } from '~/lib/text';
import './files.css';
import { AudioClipChip, VideoChip } from './MediaChips';
import { PictureFileChip, type PictureFileChipProps } from './PictureFileChip';
import { SessionIdContext } from './sessionContext';

/** A file attached to a message. */
export interface FileChip {
  /** Unique in its list: the path, or the key of an upload. */
  key: string;
  name: string;
  /** Where the server keeps it. */
  path?: string;
  /** The server that holds it, if that is not the list's. */
  server?: string | null;
  /** The URL of a picture that the page already has. */
  src?: string;
  /** A few words after the name. */
  note?: string;
}

export const chipsFromPaths = (paths: string[]): FileChip[] =>
  paths.map((path) => ({ key: path, name: baseName(path), path }));

interface FileChipListProps {
  chips: FileChip[];
  /** `in-message` or `in-composer`. */
  className?: string;
  /** The server that holds the files. When absent: that of the thread in `SessionIdContext`. */
  server?: string | null;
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
  const session = useContext(SessionIdContext);
  if (!chips.length) return null;
  const listServer = server === undefined ? threadServer(session) : server;
  return (
    <ul className={`file-chips ${className}`.trim()}>
      {chips.map((chip) => (
        <FileChipEntry
          key={chip.key}
          chip={chip}
          server={chip.server === undefined ? listServer : chip.server}
          onRemove={onRemove && (() => onRemove(chip.key))}
          onEdit={onEdit && (!canEdit || canEdit(chip.key)) ? () => onEdit(chip.key) : undefined}
        />
      ))}
    </ul>
  );
}
