import { fetchMusicBed, type MusicBedSetting, saveMusicBedSettings } from '~/core/api/media/musicBed';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useSaved } from '~/lib/async/useSaved';
import { useStore } from '~/lib/store';
import { sharedSetting } from './sharedSetting';

/** Null stands for the server's default. */
type SettingValue = number | boolean | null;

interface Shown {
  settings: MusicBedSetting[];
  /** What is being saved. */
  change?: Record<string, SettingValue>;
}

const nothing: Shown = { settings: [] };
const shared = sharedSetting<Shown>(fetchMusicBed);

/** An answer without settings confirms those that are shown. */
async function send({ settings, change = {} }: Shown): Promise<Shown> {
  const answer = await saveMusicBedSettings(change);
  return answer.settings.length ? answer : { settings };
}

/** Loads the settings of the music beside replies, and saves one at a time. */
export function useMusicBedSettings() {
  const t = useTranslate();
  const load = useLoad('music-bed', shared.load);
  const loaded = useStore(shared.store);
  const known = loaded ?? nothing;
  const { value: shown, set, saving, error } = useSaved(known, (wanted) => shared.save(send(wanted)), shared.readAgain);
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
