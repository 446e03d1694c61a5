/*
 * Starts the loads of the settings page and gathers their results in one object, together with the
 * pairing and the state of the phone's plugins. Loads of the chosen server are called with `at`,
 * several others with `current`, and the two kinds are listed apart so that failures can be told
 * by server. Two effects pass the loaded language and speech default on to the rest of the app.
 * The keys of the loads don't name the server, so they count on the page being built again for
 * another one.
 */
import { useEffect } from 'react';
import { fetchPeopleAccess, fetchShell } from '~/core/api/account/access';
import { fetchMe } from '~/core/api/account/account';
import { fetchDevices } from '~/core/api/devices/devices';
import { fetchMusicState } from '~/core/api/media/music';
import { fetchMusicBed } from '~/core/api/media/musicBed';
import { fetchBridges } from '~/core/api/people/bridges';
import { fetchLocationHistorySettings } from '~/core/api/settings/locationHistory';
import { fetchLanguageSettings, fetchPersonalSettings, fetchReadReceiptSettings } from '~/core/api/settings/settings';
import { fetchSpeechDefault, fetchThinkingDefault } from '~/core/api/speech/speechSettings';
import { fetchVoiceSettings, type VoiceSettings } from '~/core/api/speech/voices';
import { locationFetchSites, phoneLocationStatus } from '~/core/native/location/phoneLocation';
import { backgroundNotifyStatus } from '~/core/native/notify/backgroundNotify';
import { handoffState } from '~/core/native/players/musicApp';
import { speechStatus } from '~/core/native/speech/speech';
import { readBlackMode } from '~/core/native/surfaces/blackScreen';
import { hasNoAnswer, statusOf } from '~/core/net/apiError';
import { updatePairingIdentity } from '~/core/pairing/identity';
import { usePairings } from '~/core/pairing/pairingHooks';
import { serverKey, setPairingEnrol } from '~/core/pairing/pairings';
import { baseKeyOf } from '~/core/pairing/serverBase';
import { setSpeechDefault } from '~/core/speech/speechDefault';
import { setLanguage } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { hasScreen } from '~/shell/nav/hasScreen';
import type { SettingsFrame } from './settingsContext';
import { usePhoneSetting } from './usePhoneSetting';
import { useSetting } from './useSetting';

/**
 * Without an answer about the account, the stored identity stays as it is.
 */
async function refreshIdentity(signal: AbortSignal): Promise<void> {
  const me = await fetchMe(signal);
  if (me) await updatePairingIdentity(me.account, me.username, me.picture, me.issuer);
}

/**
 * `server` is null while the current server is chosen; `at` names the chosen one in either case.
 */
type Servers = Pick<SettingsFrame, 'server' | 'at' | 'current'>;

/** Finds out whether this device may manage a server's devices, and stores that on the pairing. */
async function checkEnrol({ server, at }: Servers, signal: AbortSignal): Promise<void> {
  // Only a 403 counts as a no. Any other failure, such as a lost connection, gives undefined and
  // proves nothing about the right.
  const allowed = await fetchDevices({ signal, at }).then(
    () => true,
    (error) => (statusOf(error) === 403 ? false : undefined),
  );
  // An unclear answer is not stored, so the right stays unknown and can be asked for again.
  if (allowed !== undefined) await setPairingEnrol(allowed, server ?? undefined);
}

/** The current pairing, kept up to date with what its server says, and whether the chosen server's devices show. */
function usePairingData(servers: Servers) {
  const { server } = servers;
  const pairings = usePairings();
  const pairing = pairings.find(({ current }) => current);
  // Another server's pairing counts only while it is in use, and is found by comparing keys. If
  // none matches, `chosen` is undefined and its devices stay hidden.
  const chosen = server ? pairings.find((one) => one.inUse && serverKey(one) === baseKeyOf(server)) : pairing;
  useLoad(pairing ? 'identity' : null, refreshIdentity);
  // Asked only while the right is unknown: once true or false is stored, the key becomes null and
  // nothing is loaded.
  useLoad(pairing && chosen?.enrol === undefined ? 'enrol' : null, (signal) => checkEnrol(servers, signal));
  return { pairing, managesDevices: pairing !== undefined && chosen?.enrol === true };
}

/**
 * Everything that the settings page loads when it opens, which decides what sections it shows. A load that fails leaves
 * its value undefined; `unanswered` are those that can be tried again, by their server.
 */
export function useSettingsData(servers: Servers) {
  const { server, at, current } = servers;
  const connector = useLoad('connector', (signal) => fetchShell({ signal, at }));
  const people = useLoad(hasScreen('/settings/people-view') ? 'people' : null, (signal) =>
    fetchPeopleAccess({ signal, at }),
  );
  const bridges = useLoad('bridges', (signal) => fetchBridges({ signal, at }));
  // Needed only when another server is chosen. Otherwise the key is null, and `bridges` already
  // holds those of the current server.
  const currentBridges = useLoad(server && 'current bridges', (signal) => fetchBridges({ signal, at: current }));
  const personal = useLoad('personal', (signal) => fetchPersonalSettings({ signal, at: current }));
  const settings = {
    readReceipts: useSetting((signal) => fetchReadReceiptSettings({ signal, at: current })),
    thinking: useSetting((signal) => fetchThinkingDefault({ signal, at })),
    musicBed: useSetting(fetchMusicBed),
    mood: useSetting(async (signal) => (await fetchMusicState(signal)).mood),
    speechDefault: useSetting((signal) => fetchSpeechDefault({ signal, at })),
    voice: useSetting<VoiceSettings & { missing?: string[] }>((signal) => fetchVoiceSettings({ signal, at: current })),
    language: useSetting((signal) => fetchLanguageSettings({ signal, at })),
    locationHistory: useSetting(fetchLocationHistorySettings),
  };
  // The three settings taken out here are read from the chosen server. Whatever else stands in
  // `settings` falls into `others` and is counted with the current server, so a new setting that
  // follows the choice must be named here too.
  const { thinking, speechDefault, language, ...others } = settings;
  const ofChosenLoads = [connector, people, bridges, thinking.load, speechDefault.load, language.load];
  const ofCurrentLoads = [personal, currentBridges, ...Object.values(others).map(({ load }) => load)];
  // With no other server chosen, both lists end up under `current` in `unanswered`, and `chosen`
  // is empty.
  const following = ofChosenLoads.filter(hasNoAnswer);
  const ofCurrent = ofCurrentLoads.filter(hasNoAnswer);
  // A reload doesn't count as loading while older data is there. A setting that was read as null
  // counts as loaded too, because useSetting wraps it in an entry. The phone's settings are in
  // neither list, so they don't hold up `isLoading`.
  const data = {
    ...usePairingData(servers),
    ...settings,
    personal,
    /** Sections may still appear. */
    isLoading: [...ofChosenLoads, ...ofCurrentLoads].some(({ data, loading }) => loading && data === undefined),
    unanswered: server
      ? { current: ofCurrent, chosen: following }
      : { current: [...ofCurrent, ...following], chosen: [] },
    connector: connector.data,
    peopleAccess: people.data,
    bridges: bridges.data,
    currentBridges: (server ? currentBridges : bridges).data,
    blackMode: useSetting(readBlackMode),
    location: usePhoneSetting(phoneLocationStatus, (fresh, shown) => ({ ...fresh, refused: shown?.refused })),
    fetchSites: usePhoneSetting(locationFetchSites),
    notifier: usePhoneSetting(backgroundNotifyStatus),
    phoneSpeech: usePhoneSetting(speechStatus, (fresh) => fresh),
    handoff: usePhoneSetting(handoffState, (fresh) => fresh),
  };

  // The app follows what the page shows, a rollback included. Another server's language is not this device's.
  const code = language.value?.language;
  // The code is undefined until the language has loaded, and then nothing is set. If a change from
  // “de” to “fr” fails, the value goes back to “de” and this runs again.
  useEffect(() => {
    if (code && !server) setLanguage(code);
  }, [code, server]);

  const { value: speech } = speechDefault;
  // Unlike the language, this is passed on for another server too, with `at` telling whose default
  // it is. Without a level nothing is set.
  useEffect(() => {
    if (speech?.level) setSpeechDefault(speech.level, speech.set, at);
  }, [speech, at]);

  return data;
}

/**
 * Follows the returned object, so a load added to `data` also reaches the types built on this one.
 */
export type SettingsData = ReturnType<typeof useSettingsData>;
