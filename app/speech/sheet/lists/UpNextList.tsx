/*
 * Lists the threads waiting to be read, in store order, with a key to play and a key to remove
 * each one. A row does not edit the list itself: it sends the change through `changeUpNext` and is
 * redrawn from whatever the speech store then holds.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { changeUpNext, replyTitle } from '~/speech/player/steps/playerSteps';
import { useSpeech } from '~/speech/store/useSpeech';
import './lists.css';
import { PlayRow } from './PlayRow';

function UpNextRow({ session, title, n }: { session: string; title: string; n: number }) {
  const t = useTranslate();
  // Belongs to one row, so a change to one thread leaves the keys of the others usable.
  const [busy, setBusy] = useState(false);
  const change = async (action: 'play' | 'remove') => {
    // Set before the request so that both keys of the row wait together, and a play and a remove
    // for the same thread do not overlap.
    setBusy(true);
    await changeUpNext(session, action);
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
  // Covers both no current speech and an empty queue; neither leaves a bare heading behind.
  if (!waiting?.length) return null;
  return (
    <section className="player-list" data-testid="up-next">
      <h3>{label ?? t('speech.upNext')}</h3>
      <ol>
        {waiting.map((entry, index) => (
          <UpNextRow
            key={`${entry.session}:${entry.id}`}
            session={entry.session}
            title={replyTitle(t, entry)}
            n={index + 1}
          />
        ))}
      </ol>
    </section>
  );
}
