/*
 * Lists the songs a radio has lined up, with a heading, hints and a download mark on each row. It
 * holds no state: a press passes the song's id to onPlay, and busy makes every row wait at once.
 * The list may be shorter than the queue, so the rest appears only as a number.
 */
import type { MusicState } from '~/core/api/media/music';
import { useTranslate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import './lists.css';
import { PlayRow } from './PlayRow';

type Radio = NonNullable<MusicState['radio']>;

/** How many songs the radio has lined up, listed or not. */
export const radioCount = ({ next, more }: Radio) => next.length + more;

function DownloadMark({ song: { state, pct } }: { song: Radio['next'][number] }) {
  const t = useTranslate();
  // A song without a download state gets no mark at all.
  if (!state) return null;
  const status = t(state === 'ready' ? 'media.songReady' : 'media.songFetching');
  // Only a fetching song with a known percentage shows a number: 42.6 becomes 43%. Otherwise a
  // sign stands there, a tick when ready and dots while fetching.
  const n = state === 'fetching' && pct !== undefined ? Math.round(pct) : undefined;
  const sign = state === 'ready' ? '✓' : '…';
  return (
    <span
      className="row-end"
      role="img"
      title={status}
      aria-label={n === undefined ? status : t('media.downloadPct', { n })}
      data-testid={state === 'fetching' ? 'radio-song-pct' : undefined}
    >
      {n === undefined ? sign : `${n}%`}
    </span>
  );
}

interface RadioUpNextProps {
  radio: Radio;
  busy: boolean;
  onPlay: (song: Id) => void;
  label?: string;
}

/** The songs that the radio will play next. */
export function RadioUpNext({ radio, busy, onPlay, label }: RadioUpNextProps) {
  const t = useTranslate();
  // Undefined without a seed title. The heading drops empty parts, and so a count of 0 too; 3
  // listed songs and 5 more show as 8.
  const from = radio.seed?.title && t('media.radioFrom', { title: radio.seed.title });
  return (
    <section className="player-list" data-testid="radio-up-next">
      <h3>{[label ?? t('media.upNext'), from, radioCount(radio)].filter(Boolean).join(' · ')}</h3>
      {radio.kind === 'dj' && radio.note && <p className="hint">{radio.note}</p>}
      {radio.next.length === 0 && <p className="hint">{t('media.radioFinding')}</p>}
      <ol>
        {radio.next.map((song, index) => (
          <li key={song.id}>
            <PlayRow
              mark={index + 1}
              title={song.title}
              label={t('media.songPlayLabel', { title: song.title })}
              waits={busy}
              onPlay={() => onPlay(song.id)}
            >
              <DownloadMark song={song} />
              {song.channel && <span className="row-text">{song.channel}</span>}
            </PlayRow>
          </li>
        ))}
      </ol>
      {radio.more > 0 && <p className="hint">{t('media.radioMore', { n: radio.more })}</p>}
    </section>
  );
}
