/*
 * Keeps one card of texts and numbers in step with the reply, and passes the phone's key and seek
 * events on to the speech store, the slider and the speed scope. Each render builds a whole card
 * from those sources, and an effect sends it. Two listeners, set up on mount, handle the events
 * with the latest props, and unmounting sends a cleared card.
 */
import { useEffect, useEffectEvent } from 'react';
import { onPlayerKey, onPlayerSeek, type PlayerCard, setPlayerCard } from '~/core/native/surfaces/playerCard';
import { useTranslate } from '~/i18n/runtime';
import { useBarWords, useSentenceSlider } from '~/speech/follow/useSentenceSlider';
import { isNormalSpeed, progressFraction, speedLabel, timeText } from '~/speech/player/kit/playerTexts';
import type { KeepReadingControl } from '~/speech/player/ReadingPopups';
import type { ShownReply } from '~/speech/player/useShownReply';
import { speedScopes, useSpeedScope } from '~/speech/sheet/useSpeedSettings';
import { speech } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { backASentence, replayLastSentence } from './finishedReply';

/**
 * The base of every card as well as the one sent on unmount. In `progress` and `keep`, -1 means
 * there is nothing to show, since 0 is a real value in both.
 */
const clearedCard: PlayerCard = {
  live: false,
  title: '',
  time: '',
  progress: -1,
  speed: '',
  normal: true,
  keep: -1,
  marks: [],
  words: '',
  next: '',
};

interface NativePlayerCardProps {
  reply: ShownReply;
  replayOf: string | undefined;
  /** Given while the open thread's own reply is being read. */
  keep: KeepReadingControl | undefined;
}

/** Mirrors the bar on the phone's lock screen and notification, and answers their keys. It renders nothing. */
export function NativePlayerCard({ reply, replayOf, keep }: NativePlayerCardProps) {
  const t = useTranslate();
  const now = useSpeech((state) => state.now);
  const slider = useSentenceSlider();
  const words = useBarWords(slider);
  const { scope, set: setScope } = useSpeedScope();
  const dur = now?.dur;

  // When no reply is live this is `false`, which spreads to nothing, so the cleared values stay.
  // Marks become fractions of the duration: 10 of 40 seconds gives 0.25. A mark at 0 or past the
  // end is left out.
  const playing = reply.live && {
    live: true,
    title: reply.title,
    time: timeText(slider.pos, dur),
    progress: progressFraction(slider.pos, dur) ?? -1,
    marks: dur ? slider.marks.map((mark) => mark / dur).filter((mark) => mark > 0 && mark <= 1) : [],
  };
  const card: PlayerCard = {
    ...clearedCard,
    ...playing,
    ...words,
    speed: now ? speedLabel(t, now.speed) : '',
    normal: isNormalSpeed(now?.speed),
    keep: keep ? Number(keep.on) : -1,
    replay: !reply.live && reply.finished !== null,
    scope: scope ?? '',
    scopeNames: [
      t('speech.speedScope'),
      t('speech.speedScopeAll'),
      t('speech.speedScopeReply'),
      t('speech.speedScopeThread'),
    ],
  };
  // `setPlayerCard` drops a card that equals the last one.
  useEffect(() => void setPlayerCard(card));
  // Empty dependencies keep this cleanup for the unmount; in the effect above it would blank the
  // card between renders.
  useEffect(() => () => void setPlayerCard(clearedCard), []);

  // An effect event sees the current `reply`, `keep` and scope setter, though its listener is not
  // registered again.
  const onKey = useEffectEvent((key: string) => {
    const chosenScope = speedScopes.find((name) => key === `scope:${name}`);
    if (chosenScope) setScope(chosenScope);
    else if (key === 'previous' && reply.live) backASentence();
    else if (key === 'previous') void replayLastSentence(reply.finished, replayOf);
    else if (key === 'start' || key === 'replay') void speech.toggleUnseen(replayOf);
    else if (key === 'keepReading' && !keep?.busy) keep?.toggle();
    else if (key === 'speed+' || key === 'speed-' || key === 'speed0' || key === 'stop') void speech.ctl(key);
  });
  const onSeek = useEffectEvent((fraction: number, phase: 'move' | 'end' | 'cancel') => {
    // With 40 seconds, a fraction of 0.5 becomes 20. Without a duration a move is ignored, while
    // an end still cancels the drag.
    if (dur && phase !== 'cancel') (phase === 'end' ? slider.onEnd : slider.onMove)(fraction * dur);
    else if (phase !== 'move') slider.onCancel();
  });
  useEffect(() => onPlayerKey((key) => onKey(key)), []);
  useEffect(() => onPlayerSeek((fraction, phase) => onSeek(fraction, phase)), []);
  return null;
}
