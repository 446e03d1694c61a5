import { storedFlag, useStore } from '~/lib/store';

/** Shows advanced features on this device, regardless of some server flags. */
const advancedMode = storedFlag('mivora.chat.advanced');

export const setAdvancedMode = (on: boolean) => advancedMode.set(on);
export const useAdvancedMode = () => useStore(advancedMode);

const audioMode = storedFlag('mivora.audioMode');

/** Whether the user wants the mode that works without looking at the screen. */
export const useAudioMode = () => useStore(audioMode);
export const setAudioMode = (on: boolean) => audioMode.set(on);

const ambient = storedFlag('mivora.chat.showAmbient');

/** Whether decorative pictures in replies are shown; informative ones always are. */
export const setShowAmbient = (on: boolean) => ambient.set(on);
export const useShowAmbient = () => useStore(ambient);

const showIgnored = storedFlag('mivora.chat.hiddenFiles');

export const setShowIgnoredFiles = (on: boolean) => showIgnored.set(on);
export const useShowIgnoredFiles = () => useStore(showIgnored);

/** Whether a repository is shown with the files that git ignores: the user wants them, and the advanced mode is on. */
export function useIgnoredFilesShown(): boolean {
  const wanted = useShowIgnoredFiles();
  return useAdvancedMode() && wanted;
}
