import { serverKeyAt } from '~/core/net/routing/byServer';
import { type Saved, useSaved } from '~/lib/async/useSaved';

/** `useSaved` for a control that follows the server: what is being saved for one never shows as another one's value. */
export function useSavedAt<T>(
  server: string,
  loaded: T,
  save: (value: T) => Promise<T>,
  readAgain?: (error: Error) => Promise<T | undefined>,
): Saved<T> {
  return useSaved(loaded, save, readAgain, { key: serverKeyAt(server) });
}
