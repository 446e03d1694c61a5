import { fetchServerFileText, fetchSessionFileText } from '~/core/api/files/files';
import { folderLabel, formatSize } from '~/core/files/describe';
import { showTextFile, type TextFileRequest } from '~/core/files/textFile';
import { openExternally } from '~/files/openExternally';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { Sheet } from '~/shell/overlay/Sheet';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { fetchFileLink } from './openSessionPath';
import { TextBlobView } from './TextBlobView';

const close = () => showTextFile(null);

/** A text file in a sheet, with a key that opens it in another app. */
export function TextFileSheet({ file }: { file: TextFileRequest }) {
  const t = useTranslate();
  const { session, path, name, line, type } = file;
  const text = useLoad([session, path], (signal) =>
    session ? fetchSessionFileText(session, path, signal) : fetchServerFileText(path, signal),
  );
  const opening = useAction({ quiet: true });
  const openWith = () =>
    opening.run('open', async () => openExternally(await fetchFileLink(session, path), name, type));

  const meta = [folderLabel(path), text.data && formatSize(text.data.size)].filter(Boolean);
  return (
    <Sheet label={name} className="text-file" hint={meta.join(' · ')} closeTestId="file-text-close" onClose={close}>
      {text.data && <TextBlobView blob={text.data} line={line} />}
      <LoadState of={text} />
      {opening.error && <Note failed>{opening.error.message}</Note>}
      <KeyRow>
        <Key data-testid="file-text-open" busy={opening.busy} onClick={openWith}>
          {t(opening.busy ? 'thread.fileOpening' : 'thread.fileOpenWith')}
        </Key>
      </KeyRow>
    </Sheet>
  );
}
