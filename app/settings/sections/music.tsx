/*
 * Declares the settings entries for music and media: the phone's music app, the music bed, mood,
 * balance, personal details, Trakt, Stremio add-ons and the music log. The values live in the
 * shared settings state. Each entry says which loads it depends on and when it shows, and its
 * component reads the same value and changes it through the functions kept beside it. A change
 * hands over the new state together with the call that stores it, and the error or busy state is
 * shown in the row concerned.
 */
import { setMusicMood } from '~/core/api/media/music';
import { hasMusicChoice } from '~/core/api/media/musicBed';
import { openHandoffAccess, setHandoffTarget } from '~/core/native/sites/musicApp';
import { MusicBedSection, musicBedTexts } from '~/settings/media/MusicBedSection';
import { PersonalSettingsForm, personalTexts } from '~/settings/media/PersonalSettingsForm';
import { personalFieldTexts } from '~/settings/media/personalFields';
import { StremioAddons, stremioTexts } from '~/settings/media/StremioAddons';
import { spotifyTexts } from '~/settings/media/spotifyBlocks';
import { TraktSettings, traktTexts } from '~/settings/media/TraktSettings';
import { traktSignInTexts } from '~/settings/media/TraktSignIn';
import { Stack } from '~/settings/page/Stack';
import { type SettingsSection, useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { Key } from '~/shell/ui/Key';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { BalanceRow } from '~/speech/song/levels/LevelRows';

const musicAppTexts = [
  'settings.musicApp',
  'settings.musicAppAny',
  'settings.musicAppHint',
  'settings.musicAccessOn',
  'settings.musicAccess',
  'settings.allowMusicAccess',
] as const;

/** The phone's music app to which the radio hands its songs. */
function MusicApp() {
  const t = useTexts(musicAppTexts);
  // Until the phone's answer is there, nothing is drawn. The entry below applies the same
  // condition, but the check is also what lets the code after it use the state freely.
  const { value: state, change, error } = useSettings().handoff;
  if (!state) return null;

  // Only the target changes, so the list of apps and the access flag are carried over. The promise
  // is mapped to that same full state because the call is given nothing but the target; its own
  // result is not used.
  const choose = (target: string) => {
    const next = { ...state, target };
    change(next, () => setHandoffTarget(target).then(() => next));
  };

  // The access line picks one of two texts, and the key that opens the phone's access screen
  // appears only while access has not been granted.
  return (
    <Section title={t('settings.musicApp')}>
      <SelectRow
        label={t('settings.musicApp')}
        value={state.target}
        error={error}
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

const musicMoodTexts = ['settings.musicMood', 'settings.musicMoodNote'] as const;

/** The mood that steers the radio and the music under long readings. */
function MusicMoodSection() {
  const t = useTexts(musicMoodTexts);
  // The value holds both the chosen id and the list of moods to choose from. The hint is the blurb
  // of the chosen mood, and is simply absent if the id is not in the list. A mood with an empty
  // label is listed by its id.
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

const balanceTexts = ['settings.balance', 'settings.serverWide', 'settings.balanceHint'] as const;

/** How loud speech is against music, on the server whose settings are shown. */
function Balance() {
  const t = useTexts(balanceTexts);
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
    words: musicAppTexts,
    // Both loads are needed because the condition below combines them: phone speech must be
    // enabled and the handoff state must be present.
    needs: ({ phoneSpeech, handoff }) => [phoneSpeech.load, handoff.load],
    shows: ({ phoneSpeech, handoff }) => phoneSpeech.value?.enabled && handoff.value,
    described: ({ handoff }) => handoff.value?.apps,
    Content: MusicApp,
  },
  {
    id: 'music-bed',
    words: [...musicBedTexts, 'settings.musicBedReset', 'settings.musicLevelTip', 'common.tipNever'],
    needs: ({ musicBed }) => [musicBed.load],
    // A loaded value is not enough; it must also offer something to choose, otherwise the section
    // would have no purpose.
    shows: ({ musicBed }) => musicBed.value && hasMusicChoice(musicBed.value),
    described: ({ musicBed }) => musicBed.value,
    Content: MusicBedSection,
  },
  {
    id: 'music-mood',
    words: [...musicMoodTexts, 'media.mood'],
    needs: ({ mood }) => [mood.load],
    // An empty list gives 0, which counts as false, so a server that has no moods shows no
    // section.
    shows: ({ mood }) => mood.value?.moods.length,
    described: ({ mood }) => mood.value?.moods,
    Content: MusicMoodSection,
  },
  {
    id: 'balance',
    followsChoice: true,
    words: [
      ...balanceTexts,
      'settings.balanceSpeech',
      'settings.balanceMusic',
      'settings.balanceEven',
      'settings.balanceLevels',
    ],
    // The load is named only where music is offered, so that a server without it is not asked for
    // a balance it does not offer.
    needs: ({ balance, offers }) => (offers.music ? [balance.load] : []),
    // Compares with undefined rather than testing for truth, so a loaded value of 0 or null still
    // shows the section.
    shows: ({ balance, offers }) => offers.music && balance.value !== undefined,
    Content: Balance,
  },
  {
    id: 'about-you',
    words: [...personalTexts, ...personalFieldTexts, ...spotifyTexts],
    needs: ({ personal }) => [personal],
    shows: ({ personal }) => personal.data?.groups,
    described: ({ personal }) => personal.data,
    Content: PersonalSettingsForm,
  },
  {
    id: 'trakt',
    words: [...traktTexts, ...traktSignInTexts],
    needs: ({ watch }) => [watch],
    // Depends on the offer alone, not on the watch data, so the section can show while that data
    // is still loading or has failed to load.
    shows: ({ offers }) => offers.trakt,
    described: ({ watch }) => watch.data?.open_in,
    Content: TraktSettings,
  },
  {
    id: 'stremio-addons',
    words: stremioTexts,
    // Outside advanced mode the section is hidden anyway, so it asks for no data then. The
    // condition below repeats the check because the Trakt entry may have loaded the same data
    // already.
    needs: ({ advanced, watch }) => (advanced ? [watch] : []),
    shows: ({ advanced, watch }) => advanced && watch.data,
    described: ({ watch }) => watch.data,
    Content: StremioAddons,
  },
  {
    id: 'music-log',
    words: ['settings.musicLog', 'settings.musicLogHint', 'musicLog.title'],
    shows: ({ offers }) => offers.musicLog,
    to: '/music-log',
  },
];
