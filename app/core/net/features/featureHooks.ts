import { useEffect } from 'react';
import { useAdvancedMode } from '~/core/device/switches';
import { refreshServices, servicesVersion } from '~/core/net/routing/services';
import { useCurrentServerBase } from '~/core/pairing/pairings';
import { useStore } from '~/lib/store';
import { type FeatureFlag, featureServer, featuresVersion, refreshFeaturesOf, storedFeatures } from './features';

/** A server's flags: undefined before its first response, null if it has no such endpoint. */
export const useServerFeatures = (base: string) => useStore(featuresVersion, () => storedFeatures(base));

/** A server's flags (the current one's by default), refreshed when a screen needs them. */
function useAskedFeatures(other?: string | null) {
  const current = useCurrentServerBase();
  const base = other ?? current;
  useEffect(() => void refreshFeaturesOf(base), [base]);
  return useServerFeatures(base);
}

export const useFeatures = () => useAskedFeatures();

/** The flags of the server that provides a feature. */
export const useFlagsFor = (flag: FeatureFlag) =>
  useAskedFeatures(useStore(servicesVersion, () => featureServer(flag)));

/** Whether a part of the app may be shown: only a server that says no hides it. */
export function useFeature(flag: FeatureFlag): boolean {
  const advanced = useAdvancedMode();
  const flags = useFlagsFor(flag);
  return advanced || (flags?.[flag] ?? true);
}

/** Whether a server says that it offers something. */
const useOffered = (flag: FeatureFlag) => useFlagsFor(flag)?.[flag] === true;

function useOfferedOrAdvanced(flag: FeatureFlag): boolean {
  const advanced = useAdvancedMode();
  return useOffered(flag) || advanced;
}

export const useMapEnabled = () => useOfferedOrAdvanced('map');
export const useMailEnabled = () => useOfferedOrAdvanced('mail');
export const useMailAccountsEnabled = () => useOfferedOrAdvanced('mail_accounts');

/** A server that may run bridges but does not is shown in advanced mode only. */
export function useBridgesEnabled(): boolean {
  const advanced = useAdvancedMode();
  const flags = useFeatures();
  return flags?.bridges === true || (advanced && flags?.bridges_allowed === true);
}

export const useDeviceLimitsEnabled = (base?: string) => useAskedFeatures(base)?.device_limits === true;

const noTargets: string[] = [];
export const useConvertTargets = () => useFeatures()?.convert_targets ?? noTargets;

export const useWatchEnabled = () => useOffered('watch');
export const useTraktEnabled = () => useOffered('trakt');
export const useMusicSungEnabled = () => useOffered('music_sung');
export const useMusicSearchEnabled = () => useOffered('music_search');
export const useMusicChannelEnabled = () => useOffered('music_channel');
export const useQuickEnabled = () => useOffered('quick');
export const useFilesBrowseEnabled = () => useOffered('files_browse');
export const usePhotoEditEnabled = () => useOffered('photo_edit');
export const usePracticeUploadEnabled = () => useOffered('practice_upload');
export const useTaskStopEnabled = () => useOffered('task_stop');
export const useMuteEnabled = () => useOffered('mute');
export const useSttEnabled = () => useOffered('stt');
export const useReadEnabled = () => useOffered('read');
export const useReadPageEnabled = () => useOffered('read_page');
export const useSignedInEnabled = () => useOffered('signed_in');
export const useStoriesEnabled = () => useOffered('stories');
export const useFollowEnabled = () => useOffered('follow');
export const useStageEnabled = () => useOffered('stage');
export const useSpeechRecentEnabled = () => useOffered('speech_recent');
export const useMarkHeardNowEnabled = () => useOffered('mark_heard_now');
export const useMarkHeardIdsEnabled = () => useOffered('mark_heard_ids');
export const useMarkAllHeardEnabled = () => useOffered('mark_all_heard');
export const useMarkHeardSeenEnabled = () => useOffered('mark_heard_seen');
export const useMarkThreadUnheardEnabled = () => useOffered('mark_thread_unheard');
export const useMarkUnheardIdsEnabled = () => useOffered('mark_unheard_ids');
export const useRoomDelegateEnabled = () => useOffered('room_delegate');
export const useSpeechMusicLogEnabled = () => useOffered('speech_music_log');
export const useDefaultAgentEnabled = () => useOffered('default_agent');
export const useStorageEnabled = () => useOffered('storage');
export const usePromptsViewEnabled = () => useOffered('prompts_view');
export const useModelsViewEnabled = () => useOffered('models_view');
export const useServicesEnabled = () => useOffered('services');

/** Keeps the registry of services up to date while the app is open. */
export function useServicesRefresh(): void {
  const offered = useServicesEnabled();
  const base = useCurrentServerBase();
  useEffect(() => {
    if (offered && base) void refreshServices();
  }, [offered, base]);
}
