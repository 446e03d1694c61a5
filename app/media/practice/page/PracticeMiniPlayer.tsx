/*
 * Draws the open page as a compact bar with a title button, a seek line, a stop key and a key for
 * the full player. The page comes in as a prop, and the seek line and transport keys act on it
 * through pageTransport, which hands failures to onError. The title and the full-player key both
 * call onOpen, while the stop key closes the page in the store directly.
 */
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { StopIcon } from '~/speech/player/kit/icons';
import { MiniPlayerBar } from '~/speech/player/kit/MiniPlayerBar';
import { Equaliser, MoreKey, PlayerKey } from '~/speech/player/kit/PlayerKey';
import { remainingTime } from '~/speech/player/kit/playerTexts';
import { miniSubText, type PageProps, PageTransportKeys, usePageSeek } from './pageTransport';
import { closePracticePage } from './practicePage';

/** The open page as a compact player above the lists. */
export function PracticeMiniPlayer({ page, onOpen, onError }: PageProps & { onOpen: () => void }) {
  const t = useTranslate();
  // The hook also runs for a widget, whose duration stays 0.
  const seek = usePageSeek({ page, onError });
  const paused = page.state !== 'playing';
  const words = dotted(page.title, miniSubText(t, page));
  const title = (
    <button
      type="button"
      className="speech-title"
      aria-label={t('media.openNow', { title: words })}
      onClick={() => onOpen()}
    >
      <Equaliser on={!paused} />
      <span className="title-words">{words}</span>
    </button>
  );
  // A seek line needs a known length, so the bar gets null while dur is undefined. A widget gets
  // no transport keys either, since the phone's player does not hold it.
  return (
    <MiniPlayerBar
      label={t('media.title')}
      testId={page.kind === 'watch' ? 'watch-mini' : undefined}
      titled
      paused={paused}
      seek={seek.dur ? seek : null}
      end={remainingTime(seek.pos, seek.dur)}
      title={title}
      lead={
        <PlayerKey className="muted" label={t('media.practicePageStop')} onClick={() => closePracticePage()}>
          <StopIcon />
        </PlayerKey>
      }
      full={<MoreKey label={t('media.fullPlayer')} onClick={onOpen} />}
    >
      {!page.widget && <PageTransportKeys page={page} onError={onError} />}
    </MiniPlayerBar>
  );
}
