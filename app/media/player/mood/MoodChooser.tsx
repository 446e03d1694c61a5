/*
 * Offers the moods as pills and sends a choice through the player, whose `fail` takes any error.
 */
import type { MusicState } from '~/core/api/media/music';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { usePlayer } from '~/media/player/usePlayer';
import { RadioPills } from '~/media/ui/choices/RadioPills';
import './moodChooser.css';

/** The moods of the backing music, with a line about the chosen one. A choice shows while it is on its way. */
export function MoodChooser({ mood }: { mood: NonNullable<MusicState['mood']> }) {
  const t = useTranslate();
  const player = usePlayer();
  const { running, busy, run } = useAction();
  // Without moods there is nothing to choose, so not even the label is drawn.
  if (!mood.moods.length) return null;
  // The choice under way wins over the server's mood; an empty id counts as none chosen.
  const chosen = running ?? (mood.id || undefined);
  const choose = (id: string) => {
    // Pressing the chosen mood again sends nothing.
    if (id !== chosen) void run(id, () => player.send('mood', { mood: id }).catch(player.fail));
  };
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
