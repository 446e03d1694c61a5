/*
 * Renders a button that requests a logged song again, with a note beside it. A press runs `play`
 * through the shared action, which also tells the button when it is busy.
 */
import { Play } from 'lucide-react';
import { playSong } from '~/core/api/media/music';
import type { MusicLogEntry } from '~/core/api/media/musicLog';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { useMusicEventLabels } from './entryTexts';

/** The key that plays a logged song once more, followed by how that went. */
export function PlayAgain({ entry, testId }: { entry: MusicLogEntry; testId: string }) {
  const t = useTranslate();
  const labels = useMusicEventLabels();
  const action = useAction();

  const play = async () => {
    // Without a history id there is nothing to ask for, so a press sends no request and sets no
    // note.
    if (!entry.history_id) return;
    const { song } = await playSong(entry.history_id, entry.session || undefined);
    // Only 'after' gives the first text; any other value, or an answer without a song, gives the
    // second.
    action.setNote(t(song?.when === 'after' ? 'thread.songAfter' : 'thread.songPlaying'));
  };

  return (
    <>
      <button
        type="button"
        className="pill"
        aria-label={t('speech.musicPlayAgainLabel', { title: labels.song(entry) })}
        aria-busy={action.busy}
        data-testid={testId}
        onClick={() => action.run('play', play)}
      >
        <Play /> {t('speech.musicPlayAgain')}
      </button>
      <ActionNote of={action} />
    </>
  );
}
