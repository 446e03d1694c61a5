import type { MusicState } from '~/core/api/media/music';
import { useTranslate } from '~/i18n/runtime';
import { RadioPills } from '~/media/ui/choices/RadioPills';
import { useMoodChoice } from './useMoodChoice';
import './moodChooser.css';

interface MoodChooserProps {
  mood: MusicState['mood'];
  onAnswer: (state: MusicState) => void;
  onError: (message: string) => void;
}

/** The moods of the backing music, with a line about the chosen one. */
export function MoodChooser({ mood, onAnswer, onError }: MoodChooserProps) {
  const t = useTranslate();
  const { chosen, busy, choose } = useMoodChoice(mood, onAnswer, onError);
  if (!mood?.moods.length) return null;
  const choices = mood.moods.map(({ id, label, blurb }) => ({ value: id, label: label || id, tooltip: blurb }));
  const blurb = mood.moods.find(({ id }) => id === chosen)?.blurb;
  return (
    <div className="mood-chooser">
      <RadioPills
        label={t('media.mood')}
        value={chosen}
        choices={choices}
        busy={busy}
        testId="music-mood"
        onChoose={choose}
      />
      {blurb && <p className="hint">{blurb}</p>}
    </div>
  );
}
