import { FileText, X } from 'lucide-react';
import { useContext } from 'react';
import { fetchUploadLink } from '~/core/api/files/uploads';
import { threadServer } from '~/core/net/routing/threadServers';
import { baseName } from '~/core/thread/sharedFiles';
import { useTranslate } from '~/i18n/runtime';
import { SessionIdContext } from './sessionContext';
import './files.css';
import { openFile } from '~/core/native/openFile';
import { useOpening } from './useOpening';

export interface FileChip {
  /** Unique in its list. */
  key: string;
  name: string;
  path: string;
}

export const chipsFromPaths = (paths: string[]): FileChip[] =>
  paths.map((path) => ({ key: path, name: baseName(path), path }));

/** A file that was sent: a tap opens it. */
function SentFile({ name, path }: FileChip) {
  const t = useTranslate();
  const session = useContext(SessionIdContext);
  const [state, open] = useOpening(async () => openFile(await fetchUploadLink(path, threadServer(session)), name));
  const note = { idle: '', opening: t('thread.fileOpening'), failed: t('thread.fileOpenFailed') }[state];
  return (
    <button
      type="button"
      className={`file-chip ${state}`}
      data-testid="file-chip-open"
      aria-label={t('composer.openFile', { name })}
      aria-busy={state === 'opening' || undefined}
      title={note || path}
      onClick={open}
    >
      <FileText />
      <span className="file-name">{name}</span>
      {note && <small role="status">{note}</small>}
    </button>
  );
}

/** A file that goes with the next message, unless it is taken out. */
function AttachedFile({ name, path, onRemove }: FileChip & { onRemove: () => void }) {
  const t = useTranslate();
  const label = t('composer.removeFile', { name });
  return (
    <span className="file-chip" title={path}>
      <FileText />
      <span className="file-name">{name}</span>
      <button type="button" className="file-remove" aria-label={label} title={label} onClick={onRemove}>
        <X />
      </button>
    </span>
  );
}

interface FileChipListProps {
  chips: FileChip[];
  className?: string;
  /** Takes the file with this key out of the list. Files that went already have none. */
  onRemove?: (key: string) => void;
}

/** The files of a message, or of the one that is being written. */
export function FileChipList({ chips, className = '', onRemove }: FileChipListProps) {
  if (!chips.length) return null;
  return (
    <ul className={`file-chips ${className}`.trim()}>
      {chips.map((chip) => (
        <li key={chip.key}>
          {onRemove ? <AttachedFile {...chip} onRemove={() => onRemove(chip.key)} /> : <SentFile {...chip} />}
        </li>
      ))}
    </ul>
  );
}
