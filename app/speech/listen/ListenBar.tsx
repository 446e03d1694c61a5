/*
 * Draws a compact player whose title, keys and seek line come from one call of useListenPlayer, so
 * they agree within a render. Key presses go out through control, and the resulting state comes
 * back through the same hook. Only the sheet's visibility is kept here, so unmounting the bar also
 * closes the sheet. The paragraph keys appear only while playing or paused; the stop key stays in
 * every state.
 */
import { useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { FastForwardIcon, RewindIcon, StopIcon } from '~/speech/player/kit/icons';
import { MiniPlayerBar } from '~/speech/player/kit/MiniPlayerBar';
import { Equaliser, MoreKey, PlayerKey } from '~/speech/player/kit/PlayerKey';
import { remainingTime } from '~/speech/player/kit/playerTexts';
import { ListenSheet } from './ListenSheet';
import { listenStateText, useListenPlayer } from './useListenPlayer';

/** The docked player of a note or document. Mount it only while one is read aloud; its sheet goes with it. */
export function ListenBar() {
  const t = useTranslate();
  const { st, error, control, playing, underWay, hasPosition, openPage, seek, mainKey } = useListenPlayer();
  const [sheetOpen, setSheetOpen] = useState(false);
  // False while the audio is prepared and after the end; the filter below then drops it.
  const left = underWay && remainingTime(seek.pos, seek.dur);
  // While it simply plays, listenStateText gives an empty string, so the remaining time stands
  // alone, without a separator.
  const status = [listenStateText(t, st.state), left].filter(Boolean).join(' · ');

  // A failed command's text takes the place of the title and gets the alert role, so that screen
  // readers announce it. The seek line needs both a position and a non-zero duration; otherwise
  // null is passed.
  return (
    <>
      <MiniPlayerBar
        className="listen-bar"
        label={t('listen.region')}
        titled
        paused={hasPosition && !playing}
        seek={hasPosition && seek.dur ? seek : null}
        end={status && <span className="speech-sentence">{status}</span>}
        endTitle={seek.valueText}
        title={
          <button
            type="button"
            className={classNames('speech-title', error && 'failed')}
            title={openPage && t('listen.openIt')}
            onClick={openPage}
          >
            <Equaliser on={playing} />
            <span className="title-words" role={error ? 'alert' : undefined}>
              {error || st.title}
            </span>
          </button>
        }
        lead={
          <PlayerKey
            className="listen-stop muted"
            atOnce
            label={t('org.stopListening')}
            onClick={() => control('stop')}
          >
            <StopIcon />
          </PlayerKey>
        }
        full={<MoreKey label={t('listen.controls')} expanded={sheetOpen} onClick={() => setSheetOpen(!sheetOpen)} />}
      >
        {underWay && (
          <PlayerKey label={t('listen.prevParagraph')} onClick={() => control('prev')}>
            <RewindIcon />
          </PlayerKey>
        )}
        <PlayerKey className="main" atOnce {...mainKey} />
        {underWay && (
          <PlayerKey label={t('listen.nextParagraph')} onClick={() => control('next')}>
            <FastForwardIcon />
          </PlayerKey>
        )}
      </MiniPlayerBar>
      {sheetOpen && <ListenSheet onClose={() => setSheetOpen(false)} />}
    </>
  );
}
