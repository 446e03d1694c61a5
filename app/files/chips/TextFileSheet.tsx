/*
 * Shows a text file's contents in a sheet, with a key that hands the same file to another app.
 * Text and key use separate requests: the text comes through `useLoad`, the link only after a
 * press, so one can fail while the other still works. An empty `session` sends both to the
 * server's own files.
 */
import { fetchServerFileText, fetchSessionFileText } from '~/core/api/files/files';
import { folderLabel, formatSize } from '~/core/files/describe';
import { showTextFile, type TextFileRequest } from '~/core/files/textFile';
import { openWhenFetched } from '~/files/openWhenFetched';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { Sheet } from '~/shell/overlay/Sheet';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { fetchFileLink, useOpening } from './openSessionPath';
import { TextBlobView } from './TextBlobView';

const close = () => showTextFile(null);

/** A text file in a sheet, with a key that opens it in another app. */
export function TextFileSheet({ file }: { file: TextFileRequest }) {
  const t = useTranslate();
  const { session, path, name, line, type } = file;
  const text = useLoad([session, path], (signal) =>
    session ? fetchSessionFileText(session, path, signal) : fetchServerFileText(path, signal),
  );
  // The link's promise is passed on unawaited, so `openWhenFetched` still runs within the press,
  // when Safari lets it open a tab.
  const [state, openWith, why] = useOpening(({ isAwaited }) =>
    openWhenFetched(fetchFileLink(session, path), isAwaited, { name, type }),
  );

  // Before the text has loaded there is no size; `filter` drops the gap so that the hint gets no
  // stray separator.
  const meta = [folderLabel(path), text.data && formatSize(text.data.size)].filter(Boolean);
  return (
    <Sheet label={name} className="text-file" hint={meta.join(' · ')} closeTestId="file-text-close" onClose={close}>
      {text.data && <TextBlobView blob={text.data} line={line} />}
      <LoadState of={text} />
      {why && <Note failed>{why}</Note>}
      <KeyRow>
        <Key data-testid="file-text-open" busy={state === 'opening'} onClick={openWith}>
          {t(state === 'opening' ? 'thread.fileOpening' : 'thread.fileOpenWith')}
        </Key>
      </KeyRow>
    </Sheet>
  );
}
