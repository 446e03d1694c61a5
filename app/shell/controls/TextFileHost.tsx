import type { ComponentType } from 'react';
import { type TextFileRequest, useShownTextFile } from '~/core/files/textFile';

/** Shows the requested text file, if any, in the given sheet component. */
export function TextFileHost({ Sheet }: { Sheet: ComponentType<{ file: TextFileRequest }> }) {
  const file = useShownTextFile();
  return file && <Sheet key={JSON.stringify([file.session, file.path, file.line])} file={file} />;
}
