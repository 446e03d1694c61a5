import type { SpeechNow } from '~/core/api/speech/speech';

export interface BarSituation {
  live: boolean;
  /** There is a finished reply to offer. */
  finished: boolean;
  failed: boolean;
  inThread: boolean;
  sheetOpen: boolean;
  /** The song beside the replies; "aside" when the user asked to see the reply instead. */
  song: 'none' | 'playing' | 'aside';
  /** The phone's music plays, and no reply. */
  music: boolean;
}

export type BarFace = 'none' | 'song' | 'music' | 'strip' | 'main';

/** In a silent thread the song takes the bar's place. */
export const offersSong = ({ inThread, live, failed, song }: BarSituation) =>
  inThread && !live && !failed && song !== 'none';

/** What the speech bar draws. */
export function barFace(situation: BarSituation): BarFace {
  const { live, finished, failed, inThread, sheetOpen, song, music } = situation;
  if (!live && !finished && !sheetOpen && !offersSong(situation)) return 'none';
  if (offersSong(situation) && song === 'playing') return 'song';
  if (music && !failed && !sheetOpen) return 'music';
  return !live && !failed && finished && !inThread ? 'strip' : 'main';
}

/** The server's player runs, but with nothing that belongs to a reply. */
export const isMusicOnly = (now: SpeechNow | null): boolean =>
  now?.live === true && !now.session && !now.title && !now.sentence && now.dur === undefined;
