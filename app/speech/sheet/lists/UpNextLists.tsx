/*
 * Draws the two queues of the speech sheet: threads waiting to be read and songs the radio has
 * lined up. Threads come from the speech store, and their rows send changes to the server that
 * holds the current speech. The radio part keeps no state: its caller passes the radio, says which
 * songs are waiting and handles the play request. Both number their rows from 1 by position, so
 * the numbers shift as the queue moves.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import type { MusicState } from '~/core/api/media/music';
import { useTranslate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { changeUpNext, replyTitle } from '~/speech/player/playerSteps';
import { useSpeech } from '~/speech/store/useSpeech';
import { PlayRow } from './PlayerListParts';
import './lists.css';

interface UpNextRowProps {
  /**
   * Passed down with the session because the change has to go to the server whose queue holds this
   * thread.
   */
  server: string;
  session: string;
  title: string;
  n: number;
}

function UpNextRow({ server, session, title, n }: UpNextRowProps) {
  const t = useTranslate();
  // Shared by the row's two keys and cleared once `changeUpNext` resolves, so neither can be
  // pressed while the other's request is under way.
  const [busy, setBusy] = useState(false);
  const change = async (action: 'play' | 'remove') => {
    setBusy(true);
    await changeUpNext(server, session, action);
    setBusy(false);
  };
  return (
    <li data-testid="up-next-row">
      <PlayRow
        mark={n}
        title={title}
        label={t('speech.upNextPlay', { title })}
        testId="up-next-play"
        waits={busy}
        onPlay={() => change('play')}
      />
      <PlayerKey
        className="muted"
        data-testid="up-next-remove"
        label={t('speech.upNextRemove', { title })}
        waits={busy}
        onClick={() => change('remove')}
      >
        <X size="0.85em" aria-hidden />
      </PlayerKey>
    </li>
  );
}

/** The threads that wait to be read. */
export function UpNextList({ label }: { label?: string }) {
  const t = useTranslate();
  const waiting = useSpeech(({ now }) => now?.up_next);
  // The fallback keeps the type a string. It never reaches a row, since without a current speech
  // there is no waiting list and the component returns null below.
  const server = useSpeech(({ now }) => now?.server ?? '');
  if (!waiting?.length) return null;
  return (
    <section className="player-list" data-testid="up-next">
      <h3>{label ?? t('speech.upNext')}</h3>
      <ol>
        <SortedKeys>
          {waiting.map((entry, index) => (
            <UpNextRow
              key={`${entry.session}:${entry.id}`}
              server={server}
              session={entry.session}
              title={replyTitle(t, entry)}
              n={index + 1}
            />
          ))}
        </SortedKeys>
      </ol>
    </section>
  );
}

/**
 * Taken from the music state's own type with null and undefined removed, so callers must check
 * that a radio exists before using these parts.
 */
type Radio = NonNullable<MusicState['radio']>;

/** How many songs the radio has lined up, listed or not. */
export const radioCount = ({ next, more }: Radio) => next.length + more;

/**
 * Shows how far a radio song is on its way: a tick when ready, a rounded percentage while
 * fetching, or dots when no percentage is known.
 */
function DownloadMark({ song: { state, pct } }: { song: Radio['next'][number] }) {
  const t = useTranslate();
  // A song without a state gets no mark at all, not the dots.
  if (!state) return null;
  const status = t(state === 'ready' ? 'media.songReady' : 'media.songFetching');
  // Compared with undefined, not tested for truth, so a download at 0 still reads `0%`. A `pct` of
  // 41.6 becomes 42, and a ready song ignores any percentage it carries.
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
  /**
   * Asked once for every listed song on each render, with the song's id.
   */
  waits: (song: Id) => boolean;
  onPlay: (song: Id) => void;
  label: string;
}

/** The songs that the radio will play next. */
export function RadioUpNext({ radio, waits, onPlay, label }: RadioUpNextProps) {
  const t = useTranslate();
  // Falsy without a seed title, and the heading filters such parts out. With 5 listed and 12 more
  // songs the heading ends in 17; a count of 0 is dropped too, so an empty radio shows no number.
  const from = radio.seed?.title && t('media.radioFrom', { title: radio.seed.title });
  return (
    <section className="player-list" data-testid="radio-up-next">
      <h3>{[label, from, radioCount(radio)].filter(Boolean).join(' · ')}</h3>
      {radio.kind === 'dj' && radio.note && <p className="hint">{radio.note}</p>}
      {radio.next.length === 0 && <p className="hint">{t('media.radioFinding')}</p>}
      <ol>
        <SortedKeys>
          {radio.next.map((song, index) => (
            <li key={song.id}>
              <PlayRow
                mark={index + 1}
                title={song.title}
                label={t('media.songPlayLabel', { title: song.title })}
                waits={waits(song.id)}
                onPlay={() => onPlay(song.id)}
              >
                <DownloadMark song={song} />
                {song.channel && <span className="row-text">{song.channel}</span>}
              </PlayRow>
            </li>
          ))}
        </SortedKeys>
      </ol>
      {radio.more > 0 && <p className="hint">{t('media.radioMore', { n: radio.more })}</p>}
    </section>
  );
}
