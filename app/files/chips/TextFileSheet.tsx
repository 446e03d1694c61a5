import { useEffect, useState } from 'react';
import { fetchSessionFileLink } from '~/core/api/conversations/paths';
import { type FileText, fetchServerFileLink, fetchServerFileText, fetchSessionFileText } from '~/core/api/files/files';
import { folderLabel, formatSize } from '~/core/files/describe';
import { showTextFile, type TextFileRequest } from '~/core/files/textFile';
import { openFile } from '~/core/native/openFile';
import { errorText, isAbort } from '~/core/net/apiError';
import { useTranslate } from '~/i18n/runtime';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { TextBlobView } from './TextBlobView';

const close = () => showTextFile(null);

/** Shows a text file over the page, and hands it to other programs. */
export function TextFileSheet({ file }: { file: TextFileRequest }) {
  const t = useTranslate();
  const { session, path, name, line, type } = file;
  const [blob, setBlob] = useState<FileText>();
  const [error, setError] = useState('');
  const [opening, setOpening] = useState(false);

  useEffect(() => {
    const left = new AbortController();
    const asked = session ? fetchSessionFileText(session, path, left.signal) : fetchServerFileText(path, left.signal);
    asked.then(setBlob, (failure) => {
      if (!isAbort(failure, left.signal)) setError(errorText(failure));
    });
    return () => left.abort();
  }, [session, path]);

  const openWith = async () => {
    setOpening(true);
    setError('');
    const link = session ? fetchSessionFileLink(session, path) : fetchServerFileLink(path);
    await link.then((url) => openFile(url, name, type)).catch((failure) => setError(errorText(failure)));
    setOpening(false);
  };

  const meta = [folderLabel(path), blob && formatSize(blob.size)].filter(Boolean);
  return (
    <Sheet label={name} className="text-file" onClose={close}>
      <header className="text-file-head">
        <div>
          <h2>{name}</h2>
          <p className="hint">{meta.join(' · ')}</p>
        </div>
        <Key look="icon" data-testid="file-text-close" aria-label={t('common.close')} onClick={close}>
          ×
        </Key>
      </header>
      {blob && <TextBlobView blob={blob} line={line} />}
      {!blob && !error && <p className="hint">{t('common.loading')}</p>}
      {error && <Note failed>{error}</Note>}
      <Key data-testid="file-text-open" disabled={opening} busy={opening} onClick={openWith}>
        {t(opening ? 'thread.fileOpening' : 'thread.fileOpenWith')}
      </Key>
    </Sheet>
  );
}
