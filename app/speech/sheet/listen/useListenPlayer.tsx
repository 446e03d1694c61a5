/*
 * Turns the state of the note being read aloud into ready props for a seek line and a main key.
 * Store times are in milliseconds and seek times in seconds, so positions are converted here.
 * While a drag runs, its local position covers the reported one; letting go clears it and sends
 * the seek.
 */
import { useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { useTranslate } from '~/i18n/runtime';
import { PauseIcon, PlayIcon, ReplayIcon } from '~/speech/player/kit/icons';
import { timeText } from '~/speech/player/kit/playerTexts';
import { idleOrgListen } from '~/speech/store/orgListen/orgListenReducer';
import { useOrgListen } from '~/speech/store/orgListen/useOrgListen';
import { listenLink } from './listenView';

/** What the bar and the sheet of a note being read aloud share: its state, seek line, main key and link. */
export function useListenPlayer() {
  const t = useTranslate();
  const navigate = useNavigate();
  const { st: known, error, control } = useOrgListen();
  // Before any state is known, the idle state stands in, so the code below needs no null checks.
  const st = known ?? idleOrgListen;
  const link = listenLink(st, useLocation());
  const [dragged, setDragged] = useState<number>();

  const playing = st.state === 'playing';
  const ended = st.state === 'ended';
  const underWay = playing || st.state === 'paused';
  const hasPosition = underWay || ended;
  const pos = dragged ?? (st.pos_ms === undefined ? undefined : st.pos_ms / 1_000);
  // A length of 0 counts as unknown, like a missing one.
  const dur = st.dur_ms ? st.dur_ms / 1_000 : undefined;
  const toggleLabel = t(st.state === 'paused' ? 'speech.resume' : 'speech.pause');
  const toggleIcon = playing ? <PauseIcon /> : <PlayIcon />;

  return {
    st,
    error,
    control,
    playing,
    underWay,
    hasPosition,
    /** Opens the note or document; undefined when it is open already. */
    openPage: link.href && !link.open ? () => void navigate(link.href) : undefined,
    seek: {
      pos,
      dur,
      label: t('listen.seek'),
      valueText: timeText(pos, dur),
      onMove: setDragged,
      // Dropping the dragged position brings back the reported one, and no seek is sent.
      onCancel: () => setDragged(undefined),
      onEnd(to: number) {
        setDragged(undefined);
        void control('seek', to);
      },
    },
    mainKey: {
      label: ended ? t('speech.replay') : toggleLabel,
      'aria-pressed': underWay ? playing : undefined,
      disabled: !hasPosition,
      // "Resume" also serves for replay: once ended, playing is false, so the replay key sends it
      // too.
      onClick: () => void control(playing ? 'pause' : 'resume'),
      children: ended ? <ReplayIcon /> : toggleIcon,
    },
  };
}
