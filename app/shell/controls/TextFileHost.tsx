import type { ComponentType } from 'react';
import { type TextFileRequest, useShownTextFile } from '~/core/files/textFile';

/** Shows the text file that any part of the page asked for, in the sheet it is given. */
export function TextFileHost({ Sheet }: { Sheet: ComponentType<{ file: TextFileRequest }> }) {
  const file = useShownTextFile();
  return file && <Sheet key={JSON.stringify([file.session, file.path, file.line])} file={file} />;
}
