import { type ComponentType, createContext, use, useEffect } from 'react';
import { fetchPeopleAccess, fetchShell } from '~/core/api/account/access';
import { refreshIdentity } from '~/core/api/account/account';
import { fetchMusicState } from '~/core/api/media/music';
import { fetchMusicBed } from '~/core/api/media/musicBed';
import { fetchWatchSettings } from '~/core/api/media/watch';
import {
  fetchFeedbackSettings,
  fetchLanguageSettings,
  fetchLocationHistorySettings,
  fetchPersonalSettings,
  fetchReadReceiptSettings,
  fetchStorageSettings,
} from '~/core/api/settings/settings';
import { fetchSpeechDefault, fetchThinkingDefault } from '~/core/api/speech/speechSettings';
import { fetchVoiceSettings, type VoiceSettings } from '~/core/api/speech/voices';
import { isNative } from '~/core/device/bridge';
import { useAdvancedMode } from '~/core/device/switches';
import { backgroundNotifyStatus } from '~/core/native/notify/backgroundNotify';
import { locationFetchSites, phoneLocationStatus } from '~/core/native/phoneLocation';
import { handoffState } from '~/core/native/sites/musicApp';
import { speechStatus } from '~/core/native/speech/speech';
import { readBlackMode } from '~/core/native/surfaces/blackScreen';
import { useFeature } from '~/core/net/features/featureHooks';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { useServiceKey } from '~/core/net/routing/serviceServers';
import { setSpeechDefault } from '~/core/speech/speechDefault';
import { readBridges } from '~/devices/bridges/knownBridges';
import { loadDevices } from '~/devices/list/loadDevices';
import type { TextKey } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { hasScreen } from '~/shell/nav/hasScreen';
import { usePairingWith } from '~/shell/profile/pairingWith';
import { followLanguage } from '~/shell/start/serverLanguage';
import { useBalance } from '~/speech/song/levels/levelSettings';
import type { ConnectionNotes, PageState } from './pageState';
import { type Setting, usePhoneSetting, useSetting } from './useSetting';

/** Fails for a server without chats. */
async function loadReadReceipts(server: string, signal?: AbortSignal) {
  const [settings] = await Promise.all([fetchReadReceiptSettings({ signal, server }), readBridges(server, signal)]);
  return settings;
}

type Servers = Pick<SettingsFrame, 'server' | 'chosen' | 'choiceKey' | 'current'>;

/** The pairing with the page's server, kept up to date, and whether the chosen server's devices show. */
function usePairingData({ chosen, choiceKey, current }: Servers) {
  const pairing = usePairingWith(current);
  useLoad(pairing ? 'identity' : null, (signal) => refreshIdentity(current, signal));
  // Asked each time: an admin may have given this device the right since.
  useLoad(pairing ? ['devices', choiceKey] : null, (signal) => loadDevices(chosen, signal));
  return { pairing, managesDevices: usePairingWith(chosen)?.enrol === true };
}

/** Everything that the settings page loads when it opens, which decides what sections it shows. */
export function useSettingsData(servers: Servers) {
  const { server, chosen, choiceKey, current } = servers;
  const isAdvanced = useAdvancedMode();
  const keepsStorage = useFeature('storage');
  const serviceKey = useServiceKey();
  const ownKey = serverKeyAt(current);
  const data = {
    ...usePairingData(servers),
    connector: useLoad(['connector', choiceKey], (signal) => fetchShell({ signal, server: chosen })),
    peopleAccess: useLoad(hasScreen('/settings/people-view') ? ['people', choiceKey] : null, (signal) =>
      fetchPeopleAccess({ signal, server: chosen }),
    ),
    bridges: useLoad(['bridges', choiceKey], (signal) => readBridges(chosen, signal)),
    personal: useLoad('personal', (signal) => fetchPersonalSettings({ signal, server: current })),
    watch: useLoad(useFeature('trakt') ? ['watch', serviceKey] : null, fetchWatchSettings),
    storage: useLoad(isAdvanced && keepsStorage ? 'storage' : null, (signal) =>
      fetchStorageSettings({ signal, server: current }),
    ),
    balance: useBalance(useFeature('music', server) ? chosen : null),
    feedback: useSetting((signal) => fetchFeedbackSettings({ signal, server: current }), ownKey, 'feedback'),
    readReceipts: useSetting((signal) => loadReadReceipts(current, signal), ownKey, 'readReceipts'),
    thinking: useSetting((signal) => fetchThinkingDefault({ signal, server: chosen }), choiceKey, 'thinking'),
    musicBed: useSetting(() => fetchMusicBed(current), ownKey, 'musicBed'),
    mood: useSetting(async (signal) => (await fetchMusicState(signal)).mood, serviceKey, 'mood'),
    speechDefault: useSetting((signal) => fetchSpeechDefault({ signal, server: chosen }), choiceKey, 'speechDefault'),
    voice: useSetting<VoiceSettings & { missing?: string[] }>(
      (signal) => fetchVoiceSettings({ signal, server: current }),
      ownKey,
      'voice',
    ),
    language: useSetting((signal) => fetchLanguageSettings({ signal, server: chosen }), choiceKey, 'language'),
    locationHistory: useSetting(fetchLocationHistorySettings, serviceKey, 'locationHistory'),
    blackMode: useSetting(readBlackMode),
    location: usePhoneSetting(phoneLocationStatus, (fresh, shown) => ({ ...fresh, refused: shown?.refused })),
    fetchSites: usePhoneSetting(locationFetchSites),
    notifier: usePhoneSetting(backgroundNotifyStatus),
    phoneSpeech: usePhoneSetting(speechStatus, (fresh) => fresh),
    handoff: usePhoneSetting(handoffState, (fresh) => fresh),
  };

  // The app follows what the page shows, a rollback included.
  const code = data.language.value?.language;
  useEffect(() => followLanguage(chosen, code), [code, chosen]);

  const { value: speech } = data.speechDefault;
  useEffect(() => {
    if (speech?.level) setSpeechDefault(speech.level, speech.set, chosen);
  }, [speech, chosen]);

  return data;
}

type SettingsData = ReturnType<typeof useSettingsData>;

/** All that decides which sections show: the page's loads, the device, and what the servers offer. */
export function useSectionFacts(data: SettingsData, { server }: Servers, hash: string) {
  return {
    ...data,
    hash,
    native: isNative(),
    advanced: useAdvancedMode(),
    // What follows the choice asks the chosen server.
    offers: {
      bridges: useFeature('bridges', server),
      contacts: useFeature('contacts', server),
      defaultAgent: useFeature('default_agent'),
      mail: useFeature('mail_accounts'),
      models: useFeature('models_view'),
      music: useFeature('music', server),
      musicLog: useFeature('speech_music_log'),
      personas: useFeature('personas', server),
      prompts: useFeature('prompts_view'),
      services: useFeature('services'),
      trakt: useFeature('trakt'),
    },
  };
}

export type SectionFacts = ReturnType<typeof useSectionFacts>;

/** A part of the settings page. */
export interface SettingsSection {
  /** Also its anchor on the page. */
  id: string;
  /** The texts that a search looks through. The first is its title. */
  words: readonly [title: TextKey, ...TextKey[]];
  /** What the server or the phone describes of it. A search also looks through the labels in there. */
  described?: (facts: SectionFacts) => unknown;
  /** It belongs to the server that was chosen for the settings; all others to this device or the current server. */
  followsChoice?: boolean;
  /** What must have loaded before it is known whether it shows. */
  needs?: (facts: SectionFacts) => Setting<unknown>['load'][];
  /** It is visible while this returns something truthy; without a rule, always. */
  shows?: (facts: SectionFacts) => unknown;
  /** What it draws; or, in `to`, the page that its row leads to. */
  Content?: ComponentType;
  to?: string;
}

/** What outlives the page when it is built again for another server. */
export interface SettingsFrame extends ConnectionNotes {
  /** The other server that was chosen; null for the current one. */
  server: string | null;
  /** The server that the sections below the chooser belong to, whichever it is. */
  chosen: string;
  /** Changes with that server, or with the credential for it. */
  choiceKey: string;
  /** The server that the other sections belong to. */
  current: string;
  onServer: (base: string | null) => void;
}

interface SettingsState extends SettingsFrame, SettingsData, PageState {
  /** The loads of the chosen server that the server chooser tells of. */
  toldByChooser: Setting<unknown>['load'][];
}

export const SettingsContext = createContext<SettingsState | null>(null);

/** The state of the settings page, for its sections. */
export function useSettings() {
  const settings = use(SettingsContext);
  if (!settings) throw new Error('A settings section is rendered outside the settings page');
  return settings;
}
