/*
 * Shows files as a list of buttons. A press fetches a link for the chip's path, within the session
 * taken from context, and passes it to `openExternally`. Each chip holds its own state, so one can
 * be opening or failed while its neighbours stay idle.
 */
import { FileText } from 'lucide-react';
import { useContext, useState } from 'react';
import { SessionIdContext } from '~/conversation/text/contexts';
import { fetchUploadLink } from '~/core/api/paths';
import { baseName } from '~/core/thread/sharedFiles';
import { useTranslate } from '~/i18n/runtime';
import './files.css';
import { openExternally } from './openFile';

export interface FileChip {
  /** Unique in its list. */
  key: string;
  name: string;
  path: string;
}

/**
 * The path doubles as the key, so the paths given must be distinct.
 */
export const chipsFromPaths = (paths: string[]): FileChip[] =>
  paths.map((path) => ({ key: path, name: baseName(path), path }));

function OpenFileChip({ name, path }: FileChip) {
  const t = useTranslate();
  const session = useContext(SessionIdContext);
  const [state, setState] = useState<'idle' | 'opening' | 'failed'>('idle');
  const open = () => {
    setState('opening');
    // The last `then` takes both outcomes, so a refused link and a failed opening both end in
    // `failed`. The chip can be pressed again from there, since only `opening` removes the click
    // handler.
    fetchUploadLink(path, session)
      .then((url) => openExternally(url, name))
      .then(
        () => setState('idle'),
        () => setState('failed'),
      );
  };
  // The empty note of `idle` lets the tooltip fall back to the path.
  const note = { idle: '', opening: t('thread.fileOpening'), failed: t('thread.fileOpenFailed') }[state];
  return (
    <button
      type="button"
      className={`file-chip ${state}`}
      data-testid="file-chip-open"
      aria-label={t('composer.openFile', { name })}
      aria-busy={state === 'opening' || undefined}
      title={note || path}
      onClick={state === 'opening' ? undefined : open}
    >
      <FileText />
      <span>{name}</span>
      {note && <small role="status">{note}</small>}
    </button>
  );
}

/** Files as chips that open them. */
export function FileChipList({ chips, className = '' }: { chips: FileChip[]; className?: string }) {
  if (!chips.length) return null;
  return (
    <ul className={`file-chips ${className}`.trim()}>
      {chips.map((chip) => (
        <li key={chip.key}>
          <OpenFileChip {...chip} />
        </li>
      ))}
    </ul>
  );
}
