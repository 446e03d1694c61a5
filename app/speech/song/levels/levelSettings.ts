import { fetchMusicBed, type MusicBedSetting, saveMusicBedSettings } from '~/core/api/media/musicBed';
import { fetchSpeechBalance, setSpeechBalance } from '~/core/api/speech/speechSettings';
import { isSameServer, serverKeyAt } from '~/core/net/routing/byServer';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { setSongLevel } from '~/speech/song/state/songActions';
import { sharedSetting } from '~/speech/store/sharedSetting';
import { replyServer, speech } from '~/speech/store/speech';
import { useSavedAt } from '~/speech/store/useSavedAt';
import { useSpeech } from '~/speech/store/useSpeech';
import { balanceShares } from './levelRules';

const sharedBalance = sharedSetting((server) => fetchSpeechBalance({ server }));

async function sendBalance(balance: number, server: string): Promise<number> {
  return (await sharedBalance.save(server, setSpeechBalance(balance, { server }))).balance;
}

/** Loads a server's balance of speech and media (-100 to 100; undefined until loaded), and saves changes to it. */
export function useBalance(server: string | null) {
  const t = useTranslate();
  const base = server ?? '';
  const loaded = useLoad(server && ['balance', serverKeyAt(base)], () => sharedBalance.load(base));
  const known = sharedBalance.useValue(base);
  const saved = useSavedAt(
    base,
    known?.balance ?? 0,
    (balance) => sendBalance(balance, base),
    async (error) => (await sharedBalance.readAgain(base)(error))?.balance,
  );
  const error = saved.error ?? (known ? undefined : loaded.error);
  return {
    /** Why there is no value, and how to try again. */
    load: { ...loaded, error: known ? undefined : loaded.error },
    value: known ? saved.value : undefined,
    error: error && (error.message || t('common.couldNotSave')),
    /** Also sets the outro that plays beside this server's replies to the new music share. */
    save(balance: number) {
      if (balance === saved.value) return;
      if (isSameServer(base, replyServer(speech.state.get()))) void setSongLevel(balanceShares(balance).music);
      saved.set(balance);
    },
  };
}

export type Balance = Omit<ReturnType<typeof useBalance>, 'load'>;

/** Null stands for the server's default. */
type SettingValue = number | boolean | null;

const noSettings: MusicBedSetting[] = [];
const sharedBed = sharedSetting(async (server) => (await fetchMusicBed(server)).settings);

/** Loads the settings of the music beside the replies that the player follows, and saves one at a time. */
export function useMusicBedSettings() {
  const t = useTranslate();
  const server = useSpeech(replyServer);
  const load = useLoad(['music-bed', serverKeyAt(server)], () => sharedBed.load(server));
  const loaded = sharedBed.useValue(server);
  const known = loaded ?? noSettings;
  const saved = useSavedAt(server, known, async (settings) => settings, sharedBed.readAgain(server));
  return {
    /** Why there are no settings, and how to try again. */
    load: { ...load, error: loaded ? undefined : load.error },
    find: (id: string) => saved.value.find((setting) => setting.id === id),
    saving: saved.saving,
    error: saved.error && (saved.error.message || t('common.couldNotSave')),
    save(id: string, value: SettingValue) {
      // Only the server knows its default, so a reset shows nothing early.
      const changed = (settings: MusicBedSetting[]) =>
        settings.map((setting) => (setting.id === id && value !== null ? { ...setting, value, set: true } : setting));
      const send = async () => {
        const { settings } = await saveMusicBedSettings({ [id]: value }, server);
        return settings.length ? settings : changed(known);
      };
      saved.set(changed, { field: id, send: () => sharedBed.save(server, send()) });
    },
  };
}
