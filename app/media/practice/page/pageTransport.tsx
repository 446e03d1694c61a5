/*
 * Supplies the texts, the seek line and the transport keys of an open page. Keys and seek line
 * only send requests to the phone's player and never change the page themselves; a new position or
 * state comes back through the reports that the store merges into the page. The drag position is
 * the one piece of local state, and a rejected request goes to onError.
 */
import { useState } from 'react';
import { practicePlayer } from '~/core/native/sites/practicePlayer';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { positionText } from '~/media/player/playback';
import { PauseIcon, PlayIcon } from '~/speech/player/kit/icons';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import type { PracticePage } from './practicePage';

/** What follows the title in the compact player. */
export function miniSubText(t: Translate, { widget, teacher, site, ducked, kind, state }: PracticePage) {
  // The store ignores reports while a widget is open, so its state says nothing about playing and
  // only the teacher or site is named.
  if (widget) return teacher || site;
  if (ducked) return t('media.practicePageDucked');
  return kind === 'watch' && state === 'loading' ? t('media.watchPageBrowsing', { site }) : teacher;
}

/** The line above the title on the Now tab. */
export function kickerText(t: Translate, { state, kind, site, ducked }: PracticePage): string {
  const isWatch = kind === 'watch';
  // Loading and nomedia win over ducked, and ducked wins over paused.
  if (state === 'loading') return isWatch ? t('media.watchPageBrowsing', { site }) : t('media.practicePageLoading');
  if (state === 'nomedia') return t('media.practicePageNoMedia');
  if (ducked) return t('media.practicePageDucked');
  if (state !== 'playing') return t('media.paused');
  return t(isWatch ? 'media.watchPageWatching' : 'media.title');
}

export interface PageProps {
  page: PracticePage;
  onError: (failure: unknown) => void;
}

/**
 * The forward key's label is the fixed text media.fwd30, so another value here needs another text
 * there.
 */
const forwardSeconds = 30;

function seekTo({ page, onError }: PageProps, target: number): void {
  // While the duration is 0, the target is its own upper limit. With 60 seconds known, a target of
  // 75 becomes 60; with 0 it stays 75; a target of −5 becomes 0 either way.
  practicePlayer.seek(Math.max(0, Math.min(target, page.duration || target))).catch(onError);
}

/** The seek line of an open page. It shows the dragged position until the release. */
export function usePageSeek(props: PageProps) {
  const t = useTranslate();
  const [dragged, setDragged] = useState<number>();
  const dur = props.page.duration > 0 ? props.page.duration : undefined;
  // A drag wins over positions reported meanwhile, so the line does not jump under the finger.
  // Infinity leaves the position uncapped while the length is unknown.
  const pos = Math.min(dragged ?? props.page.position, dur ?? Number.POSITIVE_INFINITY);
  return {
    pos,
    dur,
    label: t('media.position'),
    valueText: positionText(pos * 1_000, dur && dur * 1_000),
    onMove: setDragged,
    onCancel: () => setDragged(undefined),
    // Nothing is sent to the player before the release. After it, the line follows the reported
    // position again.
    onEnd: (target: number) => {
      setDragged(undefined);
      seekTo(props, target);
    },
  };
}

/** Back, play or pause, and forward. */
export function PageTransportKeys({ big, ...props }: PageProps & { big?: boolean }) {
  const t = useTranslate();
  const { kind, state, position, duration } = props.page;
  const paused = state !== 'playing';
  // The number is also part of the label's key, so each value needs its own text, such as
  // media.back10.
  const backSeconds = kind === 'watch' ? 10 : 15;
  return (
    <>
      <PlayerKey
        className="jump"
        label={t(`media.back${backSeconds}`)}
        disabled={duration <= 0}
        onClick={() => seekTo(props, position - backSeconds)}
      >
        −{backSeconds}
      </PlayerKey>
      <PlayerKey
        className={classNames('main', big && 'big')}
        atOnce
        label={t(paused ? 'media.play' : 'media.pause')}
        disabled={state === 'nomedia'}
        waits={state === 'loading'}
        onClick={() => (paused ? practicePlayer.play() : practicePlayer.pause()).catch(props.onError)}
      >
        {paused ? <PlayIcon /> : <PauseIcon />}
      </PlayerKey>
      <PlayerKey
        className="jump"
        label={t('media.fwd30')}
        disabled={duration <= 0}
        onClick={() => seekTo(props, position + forwardSeconds)}
      >
        +{forwardSeconds}
      </PlayerKey>
    </>
  );
}
