import { uploadFile } from '~/core/api/files/uploads';

/** The line under a composer that says how attaching goes. */
export interface AttachStatus {
  text: string;
  failed?: boolean;
}

/** Stores a file and returns the path by which a message names it. */
export type KeepFile = (file: File) => string | Promise<string>;

/** Where the attach key and the clip recorder put their files, and whom they tell. */
export interface AttachTarget {
  /** The key of the box's draft. */
  draftKey: string;
  onFiles: (paths: string[]) => void;
  onStatus: (status: AttachStatus | null) => void;
  /** Used in place of an upload. */
  keep?: KeepFile;
  /** The server to upload to; the current one when absent. */
  server?: string | null;
}

/** Keeps or uploads a file, and returns its path. */
export const storeFile = async (
  file: File,
  { keep, server }: Pick<AttachTarget, 'keep' | 'server'>,
): Promise<string> => (keep ? keep(file) : (await uploadFile(file, server)).path);
