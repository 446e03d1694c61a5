/*
 * Two views for when there is no player to show in full: one for a radio that is running, with its
 * song title, a key to stop it and the queue, and one for silence, with a key to start the radio
 * in DJ mode where that is available. Both send the same "radio" command with different arguments
 * and wait while the player is busy.
 */
import { Sparkles } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { isRadioAvailable } from '~/media/player/playback';
import { useMusic, usePlayer, usePlayerBusy } from '~/media/player/usePlayer';
import { MediaArt } from '~/media/ui/MediaArt';
import { BackButton } from '~/shell/nav/back/BackButton';
import { Button } from '~/shell/ui/Button';
import { Equaliser } from '~/speech/player/kit/PlayerKey';
import { RadioIcon } from '~/speech/song/songIcons';
import { NowQueue } from './NowQueue';

/** The radio runs, but its player can't be read. */
export function RadioOnly() {
  const t = useTranslate();
  const player = usePlayer();
  const busy = usePlayerBusy();
  // Both the radio and its current song may be missing; the title is then undefined and the
  // heading is left out.
  const title = useMusic(({ radio }) => radio?.current?.title);
  return (
    <>
      <section className="now-idle" aria-label={t('media.title')}>
        <BackButton />
        <MediaArt src={undefined} />
        <p className="now-kicker">
          <Equaliser on /> {t('media.radioOn')}
        </p>
        {title && <h2>{title}</h2>}
        <p className="hint">{t('media.radioUnread')}</p>
        <Button
          className="pill on"
          aria-label={t('media.radioStop')}
          aria-pressed
          waits={busy}
          onClick={() => player.act('radio', { off: true })}
        >
          <RadioIcon /> {t('media.radioOn')}
        </Button>
      </section>
      <NowQueue />
    </>
  );
}

/**
 * Shows a hint, and a start key only when a radio can be used. The key sends dj: true, where the
 * running radio's key sends off: true.
 */
export function NothingPlaying() {
  const t = useTranslate();
  const player = usePlayer();
  const busy = usePlayerBusy();
  // The check runs inside the selector, so this component depends on the yes or no and not on the
  // rest of the music state.
  const hasRadio = useMusic(isRadioAvailable);
  return (
    <section className="now-idle">
      <BackButton />
      <MediaArt src={undefined} />
      <h2>{t('media.nothing')}</h2>
      <p className="hint">{t('media.nothingHint')}</p>
      {hasRadio && (
        <Button
          className="pill on"
          aria-label={t('media.djStart')}
          waits={busy}
          onClick={() => player.act('radio', { dj: true })}
        >
          <Sparkles size="1.1em" aria-hidden /> {t('media.dj')}
        </Button>
      )}
    </section>
  );
}
