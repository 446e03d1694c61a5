/*
 * Puts all speech controls into one sheet and fills its frame from the speech store and the
 * sentence slider. The store says what is read and whether it is live, paused or failed; the
 * slider supplies position, sentence marks and the words under the thumb. From these come the
 * headline, the lead line, the seek strip and the playback keys. Only the open output sheet and
 * the picked list are state of the sheet itself; the rest is changed through store actions or the
 * callbacks in the props.
 */
import { Captions } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import type { SpeechNow } from '~/core/api/speech/speech';
import { setFollowAlongOn, useFollowAlongOn } from '~/core/thread/spoken/followAlong';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { scrollMotion } from '~/lib/dom/layout';
import { useBarWords, useSentenceSlider } from '~/speech/follow/useSentenceSlider';
import { SpeechOutputSheet } from '~/speech/output/SpeechOutputSheet';
import { EndKey } from '~/speech/player/kit/EndKey';
import {
  FastForwardIcon,
  ParagraphBackIcon,
  ParagraphNextIcon,
  PauseIcon,
  PlayIcon,
  RewindIcon,
  StartIcon,
} from '~/speech/player/kit/icons';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { timeText } from '~/speech/player/kit/playerTexts';
import { useStepNext, useStepsBeyondReply, useThreadBack } from '~/speech/player/playerSteps';
import { type KeepReadingControl, KeepReadingSwitch, ReadingSwitch } from '~/speech/player/ReadingPopups';
import { StepKey, StepTip } from '~/speech/player/StepKey';
import { isInFirstSentence } from '~/speech/player/stepTargets';
import { PlayerLevels, SingSettings } from '~/speech/song/levels/PlayerLevels';
import { replyServer } from '~/speech/store/speech';
import { useSpeech, useSpeechActions } from '~/speech/store/useSpeech';
import { PlayerSheet } from './frame/SheetFrame';
import { SpeedKeys, VolumeKeys } from './Knobs';
import type { PlayerList } from './lists/PlayerListParts';
import { SheetLists } from './lists/SheetLists';
import { SheetPills } from './SheetPills';
import { SpeedSettings } from './SpeedSettings';
import './SpeechSheet.css';

interface SheetTransportProps {
  /**
   * Used for going to the start of the live reply, whereas replayOf names what to play when
   * nothing is live.
   */
  session: string | null;
  replayOf: string | undefined;
  inFirstSentence: boolean;
}

/** The speech sheet's keys, and under them the chats before and after. */
function SheetTransport({ session, replayOf, inFirstSentence }: SheetTransportProps) {
  const t = useTranslate();
  const { ctl, toggle, gotoSentence, nextTurn } = useSpeechActions();
  const live = useSpeech(({ now }) => now?.live === true);
  const playing = useSpeech(({ now }) => now?.live === true && !now.paused);
  const inHistory = useSpeech(({ histIdx }) => histIdx > 1);
  // Both are optional. Where earlier exists, the start key steps to it and takes its label as a
  // tooltip; where onward exists, it replaces nextTurn on the end key.
  const { earlier, onward } = useStepsBeyondReply(inFirstSentence);
  const back = useThreadBack();
  const next = useStepNext();
  // Called only while live. The fallback to an empty session merely satisfies the type when no
  // thread is known.
  const toStart = earlier?.run ?? (() => gotoSentence(session ?? '', 0));
  const liveLabel = t(playing ? 'speech.pause' : 'speech.resume');

  // The same toggle serves pause, resume and replay, and the store decides by its state, so the
  // label and icon must follow live and playing. The row of thread steps is dropped when there is
  // neither a thread before nor one after.
  return (
    <>
      <PlayerKey
        label={t('speech.startOfReply')}
        title={earlier?.label ?? t('speech.startOfReply')}
        data-testid="full-start-key"
        data-reply={earlier?.reply}
        onClick={() => (live ? toStart() : toggle(replayOf))}
      >
        <StartIcon />
      </PlayerKey>
      <PlayerKey atOnce label={t('speech.backParagraph')} disabled={!live} onClick={() => ctl('para-')}>
        <ParagraphBackIcon />
      </PlayerKey>
      <PlayerKey atOnce label={t('speech.backSentence')} disabled={!live} onClick={() => ctl('skip-')}>
        <RewindIcon />
      </PlayerKey>
      <PlayerKey
        className="main big"
        atOnce={live}
        label={live ? liveLabel : t('speech.replay')}
        onClick={() => toggle(replayOf)}
      >
        {playing ? <PauseIcon /> : <PlayIcon />}
      </PlayerKey>
      <PlayerKey label={t('speech.nextSentence')} disabled={!live} onClick={() => ctl('skip+')}>
        <FastForwardIcon />
      </PlayerKey>
      <PlayerKey label={t('speech.nextParagraph')} disabled={!live} onClick={() => ctl('para+')}>
        <ParagraphNextIcon />
      </PlayerKey>
      <EndKey
        label={onward?.label ?? t(live && inHistory ? 'speech.nextTurn' : 'speech.endOfReply')}
        resting={!live && !onward}
        onTap={onward?.run ?? nextTurn}
      />
      {(back || next) && (
        <div className="sheet-steps">
          <StepKey dir="back" step={back} named />
          <StepKey dir="next" step={next} named />
          <StepTip back={back} next={next} />
        </div>
      )}
    </>
  );
}

export interface SpeechSheetProps {
  title: string;
  /** The thread of the reply shown. */
  session: string | null;
  /** The sheet is open on that thread's own page. */
  inHere: boolean;
  /** The thread whose latest reply the main key replays when nothing is read. */
  replayOf: string | undefined;
  /**
   * Left out, the sheet shows no keep-reading switch.
   */
  keep?: KeepReadingControl;
  /** Opens the thread's page. */
  onOpen: () => void;
  /**
   * Also handed to the pills and lists, which use it when an action leads away from the sheet.
   */
  onClose: () => void;
  /** More knobs, after those of the replies. */
  extra?: ReactNode;
}

/**
 * Picks the lead line when there is neither an error nor words from the slider. A known sentence
 * comes first, even if the record is no longer live.
 */
function leadText(t: Translate, now: SpeechNow | null, hasEnded: boolean): string {
  if (now?.sentence) return now.sentence;
  // Without a live reply, the line says that the last one has finished, or stays empty if none
  // has.
  if (!now?.live) return hasEnded ? t('speech.lastFinished') : '';
  // A live reply can lack a sentence, so the line shows the pause or, while running, an ellipsis.
  return now.paused ? t('speech.paused') : '…';
}

/** All speech controls. */
export function SpeechSheet({ title, session, inHere, replayOf, keep, onOpen, onClose, extra }: SpeechSheetProps) {
  const t = useTranslate();
  const now = useSpeech((state) => state.now);
  const error = useSpeech((state) => state.error);
  // Given to the output sheet, so it deals with the server the reply comes from.
  const server = useSpeech(replyServer);
  // A kept reply counts too, so the finished texts can remain once finished itself has been
  // cleared.
  const hasEnded = useSpeech(({ finished, kept }) => (finished ?? kept) !== null);
  // Also goes to the speed and volume knobs as send, so commands such as 'speed+' reach the store
  // unchanged.
  const { ctl } = useSpeechActions();
  const slider = useSentenceSlider();
  const { words } = useBarWords(slider);
  // Everything but held is spread into the seek strip. Its words take the place of the title
  // there, so the strip names the held sentence instead of the reply.
  const { held, ...seek } = slider;
  // These decide what the start key does. With marks at 0 and 4.2 seconds, position 2.5 is still
  // in the first sentence and 5 is not; without marks the limit is 3 seconds.
  const { pos, marks } = seek;
  const follows = useFollowAlongOn();
  const [outputOpen, setOutputOpen] = useState(false);
  const [list, setList] = useState<PlayerList>();
  // Marks the top of the lists, the point the recent-replies pill scrolls to.
  const lists = useRef<HTMLDivElement>(null);

  const live = now?.live === true;
  // No live reply also counts as paused, so the frame doesn't look as if something were playing.
  const paused = !live || now.paused;
  // Uses the slider's position and not the record's, so the time matches the strip. Without a live
  // reply the text is empty, and the strip gets null for position and length.
  const time = live ? timeText(pos, now.dur) : '';
  const liveKicker = t(paused ? 'speech.paused' : 'speech.speaking');
  // Sets the same state as a pick inside the lists, so either way opens the list. The scroll waits
  // a frame and does nothing if the sheet has gone by then.
  const showRecent = () => {
    setList('recent');
    // The list must be tall before the sheet can scroll to its top.
    requestAnimationFrame(() => lists.current?.scrollIntoView({ behavior: scrollMotion(), block: 'start' }));
  };

  // An error takes the lead line before the slider's words, and these come before the fallback
  // text. The title is a link only when there is a thread and its page is not the one open. The
  // output sheet is a sibling of the player sheet, so closing it leaves the player sheet open.
  return (
    <>
      <PlayerSheet
        label={t('speech.controls')}
        className="speech-full"
        onClose={onClose}
        paused={paused}
        kicker={live ? liveKicker : hasEnded && t('listen.finished')}
        title={
          session && !inHere ? (
            <button type="button" className="sheet-title link" onClick={onOpen}>
              {title}
            </button>
          ) : (
            title
          )
        }
        lead={
          <p className={classNames('sheet-sentence', error && 'failed')} role={error ? 'alert' : undefined}>
            {error || words || leadText(t, now, hasEnded)}
          </p>
        }
        seek={{
          ...seek,
          title: held?.words || title,
          titleClassName: held?.words ? 'strip-sentence' : undefined,
          pos: live ? pos : null,
          dur: live ? now.dur : null,
          disabled: !live,
          label: t('speech.seek'),
          valueText: time,
          time,
        }}
        transport={
          <SheetTransport session={session} replayOf={replayOf} inFirstSentence={isInFirstSentence(pos, marks)} />
        }
      >
        <div className="sheet-group">
          {keep && <KeepReadingSwitch keep={keep} />}
          <ReadingSwitch testId="sheet-follow" on={follows} onToggle={() => setFollowAlongOn(!follows)}>
            <Captions size="1em" aria-hidden />
            {t('settings.followAlong')}
          </ReadingSwitch>
          <SheetPills
            session={session}
            title={title}
            onRecent={showRecent}
            onOutput={() => setOutputOpen(true)}
            onClose={onClose}
          />
        </div>
        <div className="sheet-group">
          {extra && <h3 className="knobs-head">{t('speech.repliesKnobs')}</h3>}
          <SpeedKeys speed={now?.speed} send={ctl} />
          <SpeedSettings />
          <VolumeKeys muted={now?.muted} send={ctl} />
          <PlayerLevels balance />
          <SingSettings />
        </div>
        {extra}
        <div ref={lists} className={classNames('sheet-group recent-anchor', list && 'picked')}>
          <SheetLists picked={list} onPick={setList} onLeave={onClose} />
        </div>
      </PlayerSheet>
      {outputOpen && <SpeechOutputSheet server={server} onClose={() => setOutputOpen(false)} />}
    </>
  );
}
