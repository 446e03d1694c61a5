import type { MusicLogEntry } from '~/core/api/media/musicBed';
import { formatClock } from '~/i18n/formatClock';
import { formatItems, type TextKey, type Translate, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

const kinds: Record<string, TextKey> = {
  sing_in: 'speech.musicSingIn',
  sing_out: 'speech.musicSingOut',
  tune: 'speech.musicTune',
};

const outcomes: Record<string, TextKey> = {
  ended: 'speech.musicEnded',
  stopped: 'speech.musicStoppedNoTime',
  skipped: 'speech.musicSkipped',
  kept: 'speech.musicKept',
  liked: 'speech.musicLiked',
  disliked: 'speech.musicDisliked',
  replaced: 'speech.musicReplaced',
};

const sources: Record<string, TextKey> = {
  favourites: 'musicLog.whyFavourites',
  library: 'musicLog.whyLibrary',
  stream: 'musicLog.whyStream',
  generated: 'musicLog.whyGenerated',
  handoff: 'musicLog.whyHandoff',
  spotify: 'musicLog.whySpotify',
  app: 'musicLog.whyApp',
};

const occasions: Record<string, TextKey> = {
  reply: 'musicLog.whyForReply',
  people: 'musicLog.whyForPeople',
  question: 'musicLog.whyForQuestion',
  alert: 'musicLog.whyForAlert',
};

/** The text of a value in a table; empty for a value that is not listed. */
function listedText(t: Translate, table: Record<string, TextKey>, value: string): string {
  const key = own(table, value);
  return key ? t(key) : '';
}

/** Music that was made for one reply is not kept. */
export const canPlayAgain = ({ history_id, kind, source }: MusicLogEntry) =>
  Boolean(history_id) && kind !== 'tune' && source !== 'generated';

/** The texts of an entry: which kind of music, which song, and how it ended. */
export const musicEventLabels = (t: Translate) => ({
  kind: ({ kind }: MusicLogEntry) => listedText(t, kinds, kind) || t('speech.musicBed'),
  song: ({ title, artist }: MusicLogEntry) => [title || t('speech.musicUnknown'), artist].filter(Boolean).join(' · '),
  end: ({ outcome, pos_s }: MusicLogEntry) =>
    outcome === 'stopped' && pos_s !== undefined
      ? t('speech.musicStopped', { time: formatClock(pos_s) })
      : listedText(t, outcomes, outcome),
});

export const useMusicEventLabels = () => musicEventLabels(useTranslate());

/** Why this music was chosen, in one line; empty when the server gave no reason. */
export function musicWhyText(t: Translate, { why, source: entrySource }: MusicLogEntry): string {
  const source = why.source || entrySource;
  const fallback = listedText(t, sources, why.fell_back_to) || why.fell_back_to;
  return formatItems([
    why.line && t('musicLog.whyLine', { line: why.line }),
    why.after === 'bed' && t('musicLog.whyAfterBed'),
    !(source === 'app' && why.reported) && listedText(t, sources, source),
    why.reported === 'app' && t('musicLog.whyApp'),
    why.style && why.style !== 'auto' && t('musicLog.whyStyle', { style: why.style }),
    listedText(t, occasions, why.for),
    why.topic && t('musicLog.whyTopic'),
    fallback && t('musicLog.whyFellBack', { source: fallback }),
    why.replay && t('musicLog.whyReplay'),
  ]);
}
