import { baseName, isPendingFile } from '~/core/model/sharedFiles';

/** A file attached to a message. */
export interface FileChip {
  /** Unique in its list: the path, or the key of an upload. */
  key: string;
  name: string;
  /** Where the server keeps it. */
  path?: string;
  /** The server that holds it, if that is not the list's. */
  server?: string;
  /** The URL of a picture that the page already has. */
  src?: string;
  /** A few words after the name. */
  note?: string;
}

/** One that is still being uploaded shows elsewhere how it comes. */
export const chipsFromPaths = (paths: string[]): FileChip[] =>
  paths.filter((path) => !isPendingFile(path)).map((path) => ({ key: path, name: baseName(path), path }));
