import { type MusicState, setMusicMood } from '~/core/api/media/music';
import { errorText } from '~/core/net/apiError';
import { useAction } from '~/lib/async/useAction';

/** Chooses the mood of the backing music, one choice at a time. The choice shows while it is on its way. */
export function useMoodChoice(
  mood: MusicState['mood'],
  onAnswer: (state: MusicState) => void,
  onError: (message: string) => void,
) {
  const { running, busy, run } = useAction();
  const chosen = running ?? (mood?.id || undefined);
  const choose = (id: string) => {
    if (!mood || id === chosen) return;
    void run(id, () => setMusicMood(id).then(onAnswer, (failure) => onError(errorText(failure))));
  };
  return { chosen, busy, choose };
}
