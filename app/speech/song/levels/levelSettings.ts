import { fetchMusicBed, type MusicBedSetting, saveMusicBedSettings } from '~/core/api/media/musicBed';
import { fetchSpeechBalance, setSpeechBalance } from '~/core/api/speech/speechSettings';
import { unlessRefused } from '~/core/net/apiError';
import { sameServerCheck, serverStore } from '~/core/pairing/serverStore';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useSaved } from '~/lib/async/useSaved';
import { useStore } from '~/lib/store';
import { setSongLevel } from '~/speech/song/state/songActions';
import { balanceShares } from './levelRules';

/** A server setting that several controls show at the same time: what one of them loads or saves, all of them show. */
function sharedSetting<T>(fetch: () => Promise<T>) {
  const store = serverStore<T | undefined>(undefined);
  let started = 0;
  let confirmed = 0;
  async function load(): Promise<void> {
    const isSameServer = sameServerCheck();
    const before = confirmed;
    const value = await fetch();
    // A change that was saved meanwhile is newer than this answer.
    if (isSameServer() && confirmed === before) store.set(value);
  }
  return {
    store,
    load,
    /** For `useSaved`, after a change whose answer was lost. */
    readAgain: unlessRefused(async () => {
      await load();
      return store.get();
    }),
    /** Takes a request that changes the setting and resolves to its new value. Of overlapping ones the newest wins. */
    async save(request: Promise<T>): Promise<T> {
      const isSameServer = sameServerCheck();
      const turn = ++started;
      const value = await request;
      if (isSameServer() && turn > confirmed) {
        confirmed = turn;
        store.set(value);
      }
      return value;
    },
  };
}

const sharedBalance = sharedSetting(fetchSpeechBalance);

const sendBalance = async (balance: number) => (await sharedBalance.save(setSpeechBalance(balance))).balance;

/** Loads the speech and media balance (-100 to 100; undefined until loaded), and saves changes to it. */
export function useBalance(enabled = true) {
  const t = useTranslate();
  const loaded = useLoad(enabled ? 'balance' : null, sharedBalance.load);
  const known = useStore(sharedBalance.store);
  const saved = useSaved(
    known?.balance ?? 0,
    sendBalance,
    async (error) => (await sharedBalance.readAgain(error))?.balance,
  );
  const error = saved.error ?? (known ? undefined : loaded.error);
  return {
    /** Why there is no value, and how to try again. */
    load: { ...loaded, error: known ? undefined : loaded.error },
    value: enabled && known ? saved.value : undefined,
    error: error && (error.message || t('common.couldNotSave')),
    /** Also sets the playing outro to the new music share. */
    save(balance: number) {
      if (balance === saved.value) return;
      void setSongLevel(balanceShares(balance).music);
      saved.set(balance);
    },
  };
}

export type Balance = Omit<ReturnType<typeof useBalance>, 'load'>;

/** Null stands for the server's default. */
type SettingValue = number | boolean | null;

interface Shown {
  settings: MusicBedSetting[];
  /** What is being saved. */
  change?: Record<string, SettingValue>;
}

const nothing: Shown = { settings: [] };
const sharedBed = sharedSetting<Shown>(fetchMusicBed);

/** An answer without settings confirms those that are shown. */
async function sendBed({ settings, change = {} }: Shown): Promise<Shown> {
  const answer = await saveMusicBedSettings(change);
  return answer.settings.length ? answer : { settings };
}

/** Loads the settings of the music beside replies, and saves one at a time. */
export function useMusicBedSettings() {
  const t = useTranslate();
  const load = useLoad('music-bed', sharedBed.load);
  const loaded = useStore(sharedBed.store);
  const known = loaded ?? nothing;
  const {
    value: shown,
    set,
    saving,
    error,
  } = useSaved(known, (wanted) => sharedBed.save(sendBed(wanted)), sharedBed.readAgain);
  return {
    /** Why there are no settings, and how to try again. */
    load: { ...load, error: loaded ? undefined : load.error },
    find: (id: string) => shown.settings.find((setting) => setting.id === id),
    saving,
    error: error && (error.message || t('common.couldNotSave')),
    save(id: string, value: SettingValue) {
      // Only the server knows its default, so a reset shows nothing early.
      const changed = (setting: MusicBedSetting) =>
        setting.id === id && value !== null ? { ...setting, value, set: true } : setting;
      set({ settings: shown.settings.map(changed), change: { [id]: value } });
    },
  };
}
