import { useAdvancedMode } from '~/core/net/features/advancedMode';
import { storedFlag, useStore } from '~/lib/store';

const showIgnored = storedFlag('mivora.chat.hiddenFiles');

export const setShowIgnoredFiles = (on: boolean) => showIgnored.set(on);
export const useShowIgnoredFiles = () => useStore(showIgnored);

/** Whether a repository is shown with the files that git ignores: the user wants them, and the advanced mode is on. */
export function useIgnoredFilesShown(): boolean {
  const wanted = useShowIgnoredFiles();
  return useAdvancedMode() && wanted;
}
