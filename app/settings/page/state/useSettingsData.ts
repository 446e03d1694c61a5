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
import { statusOf } from '~/core/net/apiError';
import { updatePairingIdentity } from '~/core/pairing/identity';
import { usePairings } from '~/core/pairing/pairingHooks';
import { serverKey, setPairingEnrol } from '~/core/pairing/pairings';
import { baseKeyOf } from '~/core/pairing/serverBase';
import { setSpeechDefault } from '~/core/speech/speechDefault';
import { setLanguage } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { hasScreen } from '~/shell/nav/hasScreen';
import { usePhoneSetting } from './usePhoneSetting';
import { useSetting } from './useSetting';

async function refreshIdentity(signal: AbortSignal): Promise<void> {
  const me = await fetchMe(signal);
  if (me) await updatePairingIdentity(me.account, me.username, me.picture, me.issuer);
}

/** Finds out whether this device may manage a server's devices, and stores that on the pairing. */
async function checkEnrol(server: string | null, signal: AbortSignal): Promise<void> {
  const allowed = await fetchDevices(signal).then(
    () => true,
    (error) => (statusOf(error) === 403 ? false : undefined),
  );
  if (allowed !== undefined) await setPairingEnrol(allowed, server ?? undefined);
}

/** The current pairing, kept up to date with what its server says, and whether the chosen server's devices show. */
function usePairingData(server: string | null) {
  const pairings = usePairings();
  const pairing = pairings.find(({ current }) => current);
  const chosen = server ? pairings.find((one) => one.inUse && serverKey(one) === baseKeyOf(server)) : pairing;
  useLoad(pairing ? 'identity' : null, refreshIdentity);
  useLoad(pairing && chosen?.enrol === undefined ? 'enrol' : null, (signal) => checkEnrol(server, signal));
  return { pairing, managesDevices: pairing !== undefined && chosen?.enrol === true };
}

/**
 * Everything that the settings page loads when it opens, which decides what sections it shows. A load that fails leaves
 * its value undefined. `server` is the server whose settings are shown, null for the current one.
 */
export function useSettingsData(server: string | null) {
  const data = {
    ...usePairingData(server),
    connector: useLoad('connector', fetchShell).data,
    peopleAccess: useLoad(hasScreen('/settings/people-view') ? 'people' : null, fetchPeopleAccess).data,
    bridges: useLoad('bridges', (signal) => fetchBridges(signal)).data,
    readReceipts: useSetting(fetchReadReceiptSettings),
    thinking: useSetting(fetchThinkingDefault),
    personal: useSetting(fetchPersonalSettings),
    musicBed: useSetting(fetchMusicBed),
    mood: useSetting(async () => (await fetchMusicState()).mood),
    speechDefault: useSetting(() => fetchSpeechDefault()),
    voice: useSetting<VoiceSettings & { missing?: string[] }>(() => fetchVoiceSettings()),
    language: useSetting(fetchLanguageSettings),
    blackMode: useSetting(readBlackMode),
    locationHistory: useSetting(fetchLocationHistorySettings),
    location: usePhoneSetting(phoneLocationStatus, (fresh, shown) => ({ ...fresh, refused: shown?.refused })),
    fetchSites: usePhoneSetting(locationFetchSites),
    notifier: usePhoneSetting(backgroundNotifyStatus),
    phoneSpeech: usePhoneSetting(speechStatus, (fresh) => fresh),
    handoff: usePhoneSetting(handoffState, (fresh) => fresh),
  };

  // The app follows what the page shows, a rollback included. Another server's language is not this device's.
  const language = data.language.value?.language;
  useEffect(() => {
    if (language && !server) setLanguage(language);
  }, [language, server]);

  const speechDefault = data.speechDefault.value;
  useEffect(() => {
    if (speechDefault?.level) setSpeechDefault(speechDefault.level, speechDefault.set, server ?? undefined);
  }, [speechDefault, server]);

  return data;
}

export type SettingsData = ReturnType<typeof useSettingsData>;
