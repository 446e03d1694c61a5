/*
 * Draws the speech bar: a title line with steps between chats, a seek bar with the remaining time,
 * and the key row. MainBar gathers the current reply, the slider position and the neighbouring
 * steps, then passes them to MiniPlayerBar's slots and to BarKeys. The slider supplies both the
 * seek values and the words that BarTitle shows in the reply's own thread. A song playing aside
 * takes over the title slot, and tips are rendered ahead of the bar.
 */
import { type RefObject, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useInSight } from '~/lib/dom/useInSight';
import { useSwipeUpDown } from '~/shell/gestures/useSwipeUpDown';
import { Tip } from '~/shell/tips/Tip';
import { useTip } from '~/shell/tips/useTip';
import { Toast } from '~/shell/ui/feedback/Toast';
import { useBarWords, useSentenceSlider } from '~/speech/follow/useSentenceSlider';
import { BarSpeedKnob } from '~/speech/player/gestures/SpeedKnob';
import { ReadingIcon } from '~/speech/player/kit/icons';
import { MiniPlayerBar } from '~/speech/player/kit/MiniPlayerBar';
import { Equaliser, MoreKey, PlayerKey } from '~/speech/player/kit/PlayerKey';
import { remainingTime, timeText } from '~/speech/player/kit/playerTexts';
import { useSeenSince } from '~/speech/player/playerSlots';
import { useStepNext, useThreadBack } from '~/speech/player/playerSteps';
import type { KeepReadingControl } from '~/speech/player/ReadingPopups';
import { StepKey, StepTip } from '~/speech/player/StepKey';
import { isInFirstSentence } from '~/speech/player/stepTargets';
import type { ShownReply } from '~/speech/player/useShownReply';
import { type PlayingSong, songTitleText } from '~/speech/song/state/playingSong';
import { useHeldCount, useSpeech } from '~/speech/store/useSpeech';
import { BarKeys } from './BarKeys';
import type { BarSheet } from './SpeechBar';
import './MainBar.css';

/** Says why a command failed while the bar is out of sight: folded away, or behind the open text box. */
function ErrorOutOfSight({ bar, error }: { bar: RefObject<HTMLElement | null>; error: string }) {
  // Renders nothing while the observed element is in sight, so the message isn't shown twice: the
  // title line already carries it.
  return (
    !useInSight(bar) && (
      <Toast failed floating testId="speech-error">
        {error}
      </Toast>
    )
  );
}

interface BarTitleProps {
  reply: ShownReply;
  /** The reply belongs to the open thread, whose title is on the page already. */
  isHere: boolean;
  /**
   * May be empty; in the open thread the title then falls back to a status text.
   */
  sentence: string;
  onOpenSheet: () => void;
  /** Absent on a thread's page. */
  onOpenThread: (() => void) | undefined;
}

/** The bar's title line: the thread that speaks or, in that thread, the sentence. A failed command shows here. */
function BarTitle({ reply, isHere, sentence, onOpenSheet, onOpenThread }: BarTitleProps) {
  const t = useTranslate();
  const paused = useSpeech(({ now }) => now?.paused === true);
  const error = useSpeech((state) => state.error);
  const held = useHeldCount();
  // An error zeroes the count, so the waiting line gives way and the failure stands alone in the
  // title.
  const waiting = error ? 0 : held;

  // Left empty while replies wait, because the waiting line above already says that playback is
  // paused. With 2 waiting and no sentence, only the count line has text.
  const liveStatus = waiting > 0 ? '' : t(paused ? 'speech.paused' : 'speech.speaking');
  const hereText = reply.live ? sentence || liveStatus : t('speech.finishedPlayAgain');
  // Without a session there is no thread to open, and with an error the tap should not leave the
  // page; in both cases the click falls back to opening the sheet.
  const openThread = reply.session && !error ? onOpenThread : undefined;
  // Repeats the sentence as a tooltip in its own thread; an empty sentence becomes undefined, so
  // no title attribute is set.
  const hereTooltip = (isHere && !error && sentence) || undefined;
  // Lets ErrorOutOfSight watch this very button, which is where the error text is written.
  const title = useRef<HTMLButtonElement>(null);

  return (
    <button
      ref={title}
      type="button"
      className={classNames('speech-title', error && 'failed')}
      data-testid={isHere ? 'here-sentence' : undefined}
      title={openThread ? t('speech.openConversation') : hereTooltip}
      onClick={openThread ?? onOpenSheet}
    >
      <Equaliser on={reply.live && !paused} />
      <span className="title-lines">
        {waiting > 0 && (
          <span className="paused-waiting" data-testid="paused-waiting">
            {t('speech.pausedWaiting', { count: waiting })}
          </span>
        )}
        <span className="title-words" role={error ? 'alert' : undefined}>
          {error || (isHere ? hereText : reply.title)}
        </span>
      </span>
      {error && <ErrorOutOfSight bar={title} error={error} />}
    </button>
  );
}

interface MainBarProps {
  reply: ShownReply;
  /**
   * Only handed on to BarKeys for its replay commands.
   */
  replayOf: string | undefined;
  isHere: boolean;
  inThread: boolean;
  /** The composer's tool row may lie over the title line. */
  toolsRow: boolean;
  sheet: BarSheet;
  /**
   * When undefined, a tap on the title opens the sheet instead.
   */
  onOpenThread: (() => void) | undefined;
  /** The song that plays on while the user looks at the reply's player. */
  songAside: PlayingSong | null;
  onShowSong: () => void;
  keep: KeepReadingControl | undefined;
  /**
   * Reported as aria-expanded on the keep-reading key; the popup itself is rendered elsewhere.
   */
  readingExpanded: boolean | undefined;
  onReading: (() => void) | undefined;
}

const speedTipKey = 'mivora.chat.speedDragTip';
const speedTipShowings = 2;

/**
 * The swipe hook takes two handlers, and only the first direction has work to do here: it opens
 * the sheet.
 */
const ignoreSwipe = () => {};

/** The speech bar's usual face. The title line steps between chats; the key row steers the reply. */
export function MainBar(props: MainBarProps) {
  const { reply, isHere, inThread, sheet, songAside, keep } = props;
  const { live } = reply;
  const t = useTranslate();
  const now = useSpeech((state) => state.now);
  const slider = useSentenceSlider();
  // The words come from the same slider that feeds the seek bar, so the title and the position
  // share one source.
  const { words } = useBarWords(slider);
  const back = useThreadBack();
  const next = useStepNext();
  const swipe = useSwipeUpDown(sheet.open, ignoreSwipe);
  // Closing the tip calls hideSpeedTip, while using the speed knob calls endSpeedTip, the same
  // function as the tip's own "never" choice.
  const [speedTip, hideSpeedTip, endSpeedTip] = useTip(speedTipKey, speedTipShowings, useSeenSince(live));

  // Takes held out of the slider, so that the rest can be spread into the seek prop without it.
  const { held: _held, ...seek } = slider;
  const { pos, marks } = seek;
  // Stays undefined once the reply has ended or while there is no position. Without a duration, or
  // with one of 0, the bar gets null for seek and so has no slider.
  const dur = live && pos !== null ? now?.dur : undefined;
  const time = timeText(pos, dur);
  // Serves as both label and switch: null without a song aside, otherwise the text that names the
  // song title and the ♪ key. The visible title falls back from the song's title to its artist,
  // then to ♪.
  const showSong = songAside && t('song.showSong', { title: songTitleText(songAside) });

  // In an ended reply outside a thread, an empty span takes the speed knob's place, so the lead
  // slot is still filled. BarKeys learns from the position and marks whether the first sentence is
  // being read, which its choice of steps beyond the reply depends on.
  const bar = (
    <MiniPlayerBar
      className={classNames('voice-bar', isHere ? 'here' : 'other', !live && 'ended', props.toolsRow && 'tools-row')}
      label={t('speech.region')}
      titled
      titleSeek
      paused={!live || now?.paused}
      barProps={swipe}
      seek={dur ? { ...seek, dur, label: t('speech.seek'), valueText: time } : null}
      end={remainingTime(pos, dur, now?.speed)}
      endTitle={time}
      endTestId="speech-time"
      titleBack={<StepKey dir="back" step={back} />}
      title={
        showSong ? (
          <button
            type="button"
            className="speech-title song-aside"
            data-testid="song-aside"
            aria-label={showSong}
            onClick={props.onShowSong}
          >
            <Equaliser on />
            <span className="title-words">{songAside.title || songAside.artist || '♪'}</span>
          </button>
        ) : (
          <BarTitle
            reply={reply}
            isHere={isHere}
            sentence={words}
            onOpenSheet={sheet.open}
            onOpenThread={props.onOpenThread}
          />
        )
      }
      titleNext={
        <>
          {showSong && (
            <PlayerKey className="song-key muted" label={showSong} data-testid="song-key" onClick={props.onShowSong}>
              ♪
            </PlayerKey>
          )}
          {keep && (
            <PlayerKey
              className={classNames('reading-icon muted', keep.on && 'on', keep.sent && 'sent')}
              data-testid="keep-reading"
              label={t('thread.keepReading')}
              title={t(keep.on ? 'thread.readingOn' : 'thread.readingOff')}
              aria-pressed={keep.on}
              aria-expanded={props.readingExpanded}
              onClick={props.onReading}
            >
              <ReadingIcon />
            </PlayerKey>
          )}
          <StepKey dir="next" step={next} />
        </>
      }
      lead={live || inThread ? <BarSpeedKnob onUsed={endSpeedTip} /> : <span />}
      full={<MoreKey label={t('speech.allControls')} expanded={sheet.isOpen} onClick={sheet.toggle} />}
    >
      <BarKeys
        reply={reply}
        replayOf={props.replayOf}
        inThread={inThread}
        inFirstSentence={isInFirstSentence(pos, marks)}
      />
    </MiniPlayerBar>
  );
  // The tips are siblings of the bar rather than its children, and they come first so that they
  // sit before it in the page's order.
  return (
    <>
      <StepTip back={back} next={next} />
      {speedTip && (
        <Tip name="speed-drag-tip" onClose={hideSpeedTip} onNever={endSpeedTip}>
          {t('speech.speedDragTip')}
        </Tip>
      )}
      {bar}
    </>
  );
}
