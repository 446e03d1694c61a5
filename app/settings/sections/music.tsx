import { setMusicMood } from '~/core/api/media/music';
import { openHandoffAccess, setHandoffTarget } from '~/core/native/sites/musicApp';
import { useTranslate } from '~/i18n/runtime';
import { MusicBedSection } from '~/settings/media/MusicBedSection';
import { PersonalSettingsForm } from '~/settings/media/PersonalSettingsForm';
import { StremioAddons } from '~/settings/media/StremioAddons';
import { TraktSettings } from '~/settings/media/TraktSettings';
import { Stack } from '~/settings/page/Stack';
import { type SettingsSection, useSettings } from '~/settings/page/settingsData';
import { Key } from '~/shell/ui/Key';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { BalanceRow } from '~/speech/song/levels/LevelRows';

/** The phone's music app to which the radio hands its songs. */
function MusicApp() {
  const t = useTranslate();
  const { value: state, change } = useSettings().handoff;
  if (!state) return null;

  const choose = (target: string) => {
    const next = { ...state, target };
    change(next, async () => ((await setHandoffTarget(target)) ? next : null));
  };

  return (
    <Section title={t('settings.musicApp')}>
      <SelectRow
        label={t('settings.musicApp')}
        value={state.target}
        onChange={choose}
        options={[
          { value: '', label: t('settings.musicAppAny') },
          ...state.apps.map((app) => ({ value: app.package, label: app.label })),
        ]}
      />
      <Stack>
        <p className="hint">{t('settings.musicAppHint')}</p>
        <p className="hint">{t(state.access ? 'settings.musicAccessOn' : 'settings.musicAccess')}</p>
        {!state.access && (
          <Key look="link" onClick={openHandoffAccess}>
            {t('settings.allowMusicAccess')}
          </Key>
        )}
      </Stack>
    </Section>
  );
}

/** The mood that steers the radio and the music under long readings. */
function MusicMoodSection() {
  const t = useTranslate();
  const { value: mood, change, saving, error } = useSettings().mood;
  if (!mood) return null;
  return (
    <Section title={t('settings.musicMood')} hint={t('settings.musicMoodNote')}>
      <SelectRow
        label={t('settings.musicMood')}
        hint={mood.moods.find(({ id }) => id === mood.id)?.blurb}
        value={mood.id}
        options={mood.moods.map(({ id, label }) => ({ value: id, label: label || id }))}
        busy={saving}
        error={error}
        onChange={(id) => change({ ...mood, id }, async () => (await setMusicMood(id)).mood ?? mood)}
      />
    </Section>
  );
}

/** How loud speech is against music, on the server whose settings are shown. */
function Balance() {
  const t = useTranslate();
  const { balance } = useSettings();
  return (
    <Section title={t('settings.balance')} hint={t('settings.serverWide')}>
      <p className="hint">{t('settings.balanceHint')}</p>
      <BalanceRow balance={balance} hideLabel />
    </Section>
  );
}

export const musicSections: SettingsSection[] = [
  {
    id: 'music-app',
    words: ['settings.musicApp', 'settings.musicAppHint'],
    needs: ({ phoneSpeech, handoff }) => [phoneSpeech.load, handoff.load],
    shows: ({ phoneSpeech, handoff }) => phoneSpeech.value?.enabled && handoff.value,
    Content: MusicApp,
  },
  {
    id: 'music-bed',
    words: ['settings.musicBed', 'settings.musicBedNote', 'settings.musicBedSource', 'settings.musicBedStyle'],
    needs: ({ musicBed }) => [musicBed.load],
    shows: ({ musicBed }) => musicBed.value?.choices,
    Content: MusicBedSection,
  },
  {
    id: 'music-mood',
    words: ['settings.musicMood', 'settings.musicMoodNote', 'media.mood'],
    needs: ({ mood }) => [mood.load],
    shows: ({ mood }) => mood.value?.moods.length,
    Content: MusicMoodSection,
  },
  {
    id: 'balance',
    followsChoice: true,
    words: ['settings.balance', 'settings.balanceHint', 'settings.balanceSpeech', 'settings.balanceMusic'],
    needs: ({ balance, offers }) => (offers.music ? [balance.load] : []),
    shows: ({ balance, offers }) => offers.music && balance.value !== undefined,
    Content: Balance,
  },
  {
    id: 'about-you',
    words: ['settings.aboutYou', 'settings.aboutYouNote', 'settings.aboutYouUsePhone', 'settings.aboutYouSignIn'],
    needs: ({ personal }) => [personal],
    shows: ({ personal }) => personal.data?.groups,
    Content: PersonalSettingsForm,
  },
  {
    id: 'trakt',
    words: ['settings.trakt', 'settings.traktHint', 'settings.traktConnect'],
    needs: ({ watch }) => [watch],
    shows: ({ offers }) => offers.trakt,
    Content: TraktSettings,
  },
  {
    id: 'stremio-addons',
    words: ['settings.stremioAddons', 'settings.stremioAddonsHint', 'settings.stremioAddonAddress'],
    needs: ({ advanced, watch }) => (advanced ? [watch] : []),
    shows: ({ advanced, watch }) => advanced && watch.data,
    Content: StremioAddons,
  },
  {
    id: 'music-log',
    words: ['settings.musicLog', 'settings.musicLogHint', 'musicLog.title'],
    shows: ({ offers }) => offers.musicLog,
    to: '/music-log',
  },
];
