import { createStore, useStore } from '~/lib/store';

/** A text file to show over the page. */
export interface TextFileRequest {
  /** Empty for a file of the server itself. */
  session: string;
  path: string;
  name: string;
  /** The line to bring into view. */
  line?: number;
  type?: string;
}

const shown = createStore<TextFileRequest | null>(null);

/** Shows a file in place of the one that is open; null closes it. */
export const showTextFile = (file: TextFileRequest | null) => shown.set(file);
export const useShownTextFile = () => useStore(shown);
