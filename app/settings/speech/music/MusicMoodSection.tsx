/*
 * Offers the moods listed in the shared settings and saves the picked one on the server, with the
 * row showing the saving state and any error.
 */
import { setMusicMood } from '~/core/api/media/music';
import { useTranslate } from '~/i18n/runtime';
import { useSettings } from '~/settings/page/state/settingsContext';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';

/** The mood that steers the radio and the music under long readings. */
export function MusicMoodSection() {
  const t = useTranslate();
  const { value: mood, change, saving, error } = useSettings().mood;
  if (!mood) return null;
  // The picked id is shown at once over the same list of moods. The server's reply then supplies
  // the result; a reply without a mood yields the one from before the pick. A mood without a label
  // is listed by its id.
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
