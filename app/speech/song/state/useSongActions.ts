import { useAction } from '~/lib/async/useAction';
import {
  keepSong,
  rotateSong,
  type SongResult,
  startSongRadio,
  stopSong,
  toggleSongBed,
  voteSong,
} from './songActions';

async function orThrow(action: Promise<SongResult>): Promise<void> {
  const result = await action;
  if (!result.ok) throw new Error(result.error);
}

/** The song's actions for a view: one runs at a time, `busy` names it, and `error` says why the last one failed. */
export function useSongActions() {
  const action = useAction();
  const run = (name: string, job: () => Promise<SongResult>) => void action.run(name, () => orThrow(job()));

  /** Rejects on failure, so that a dial turning several steps stops there. */
  const rotate = (step: 1 | -1) => {
    action.setNote();
    return orThrow(rotateSong(step)).catch((error: Error) => {
      action.setError(error.message);
      throw error;
    });
  };

  return {
    busy: action.running ?? '',
    error: action.error?.message ?? '',
    keep: () => run('keep', keepSong),
    stop: () => run('stop', stopSong),
    like: () => run('like', () => voteSong('like')),
    dislike: () => run('dislike', () => voteSong('dislike')),
    radio: () => run('radio', startSongRadio),
    bed: () => run('bed', toggleSongBed),
    rotate,
  };
}

export type SongActions = ReturnType<typeof useSongActions>;
