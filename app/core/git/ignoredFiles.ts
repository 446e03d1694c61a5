import * as v from 'valibot';
import { useAdvancedMode } from '~/core/net/advancedMode';
import { flagForm, storedStore, useStore } from '~/lib/store';

const showIgnored = storedStore('mivora.chat.hiddenFiles', v.boolean(), false, flagForm);

export const setShowIgnoredFiles = (on: boolean) => showIgnored.set(on);
export const useShowIgnoredFiles = () => useStore(showIgnored);

/** Whether a repository is shown with the files that git ignores: the user wants them, and the advanced mode is on. */
export function useIgnoredFilesShown(): boolean {
  const wanted = useShowIgnoredFiles();
  return useAdvancedMode() && wanted;
}
