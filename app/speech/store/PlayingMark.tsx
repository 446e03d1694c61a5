/*
 * Turns a thread's playing state into a labelled badge with three bars, and renders nothing when
 * that state is null.
 */
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import { speech } from './speech';
import { heldCount, usePlayingState } from './useSpeech';
import '~/speech/player/kit/equaliser.css';
import './PlayingMark.css';

/**
 * Keyed by the states that lead to a badge; the same words also serve as its class names.
 */
const labels = {
  speaking: 'speech.speakingNow',
  paused: 'speech.paused',
  queued: 'speech.replyWaitingToBeSaid',
} as const;

/** The badge on a chat row whose reply is being read, is paused, or waits to be said. */
export function PlayingMark({ session }: { session: string }) {
  const t = useTranslate();
  const state = usePlayingState(session);
  // True only for the row that the record itself names, so a queued row is not marked as holding.
  const holding = useStore(speech.state, ({ now }) => now?.session === session && heldCount(now) > 0);
  if (!state) return null;
  const label = t(labels[state]);
  return (
    <span
      className={classNames('playing-mark', state, holding && 'holding', 'eq', state === 'speaking' && 'on')}
      role="img"
      aria-label={label}
      title={label}
    >
      <i />
      <i />
      <i />
    </span>
  );
}
