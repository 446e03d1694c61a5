/*
 * Renders the speech store's `now` entry as a card and sends key presses back through the speech
 * actions. ReplyCard reads session, pause state, title and picture with separate selectors, then
 * hands session and pause state to the sentence and the keys, which read what else they need from
 * the store themselves. The card keeps no playback state of its own, so its icons and labels
 * follow what the store reports, not what was pressed last.
 */
import { Maximize, Music } from 'lucide-react';
import { Link } from 'react-router';
import { useShowAmbient } from '~/core/device/switches';
import { useWorkingPicture } from '~/core/files/useWorkingPicture';
import { threadPath } from '~/core/net/links/threadLinks';
import { urlAt } from '~/core/net/routing/route';
import { useChanged } from '~/core/sessions/rows/rowStore';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useMediaQuery } from '~/lib/dom/layout';
import { enterFullScreen } from '~/shell/bars/bars';
import { BackButton } from '~/shell/nav/back/BackButton';
import { useHideTips } from '~/shell/tips/useTip';
import { EndKey } from '~/speech/player/kit/EndKey';
import { FastForwardIcon, PauseIcon, PlayIcon, RewindIcon, SkipPreviousIcon } from '~/speech/player/kit/icons';
import { Equaliser, PlayerKey } from '~/speech/player/kit/PlayerKey';
import { useSpeech, useSpeechActions } from '~/speech/store/useSpeech';
import { ShowFromSheet } from './ShowFromSheet';
import { ShowOnSheet } from './ShowOnSheet';
import { useSentenceTracker } from './useSentenceTracker';
import './replyCard.css';

interface ReadingProps {
  session: string;
  paused: boolean;
}

function Sentence({ session, paused }: ReadingProps) {
  const t = useTranslate();
  const reported = useSpeech(({ now }) => now?.sentence);
  // The tracker returns an empty string while it knows no sentence, so the chain uses `||`, where
  // `??` would stop at the empty text. The tracker must also stay leftmost: it is a hook, and
  // behind a `||` it would be skipped in some renders.
  const sentence = useSentenceTracker(session) || reported || (paused ? t('speech.paused') : '…');
  // The key makes React build a new span whenever the text changes, instead of altering the text
  // inside the old one.
  return (
    <p className="reply-sentence" data-testid="reply-sentence">
      <span key={sentence}>{sentence}</span>
    </p>
  );
}

function ReadingKeys({ session, paused }: ReadingProps) {
  const t = useTranslate();
  const { ctl, toggle, prevTurn, nextTurn } = useSpeechActions();
  // Picks only the label of the last key, whose tap is `nextTurn` either way: with `histIdx` 2 it
  // reads as the next turn, with 1 or 0 as the end of the reply.
  const isEarlierTurn = useSpeech(({ histIdx }) => histIdx > 1);
  return (
    <div className="reply-keys">
      <PlayerKey label={t('speech.prevTurn')} onClick={() => prevTurn()}>
        <SkipPreviousIcon />
      </PlayerKey>
      <PlayerKey label={t('speech.backSentence')} onClick={() => ctl('skip-')}>
        <RewindIcon />
      </PlayerKey>
      <PlayerKey
        className="main big"
        atOnce
        label={t(paused ? 'speech.resume' : 'speech.pause')}
        aria-pressed={!paused}
        onClick={() => toggle(session || undefined)}
      >
        {paused ? <PlayIcon /> : <PauseIcon />}
      </PlayerKey>
      <PlayerKey label={t('speech.nextSentence')} onClick={() => ctl('skip+')}>
        <FastForwardIcon />
      </PlayerKey>
      <EndKey label={t(isEarlierTurn ? 'speech.nextTurn' : 'speech.endOfReply')} onTap={nextTurn} />
    </div>
  );
}

/** The reply that is being read aloud: its picture, the sentence being spoken and the speech keys. */
export function ReplyCard({ onMusic }: { onMusic: () => void }) {
  const t = useTranslate();
  // An empty session means that there is no thread to open: the heading is then plain text instead
  // of a link, and `toggle` is given undefined in place of the empty string.
  const session = useSpeech(({ now }) => now?.session) ?? '';
  const paused = useSpeech(({ now }) => now?.paused === true);
  const named = useSpeech(({ now }) => now?.title) || t('speech.speaking');
  const { title } = useChanged({ session, title: named });
  const server = useSpeech(({ now }) => now?.server);
  const showsAmbient = useShowAmbient();
  // A figure is shown whatever the ambient setting says; other pictures need that setting. With
  // three images the third is taken, and an empty list gives undefined, as does having nothing to
  // read.
  const image = useSpeech(({ now }) => (now?.figure || showsAmbient ? now?.images.at(-1) : undefined));
  // The image address is resolved against the server that the reply comes from. Both the section's
  // class and the img element depend on `picture.src`, not on `image`, so the layout for a picture
  // is used only when there is one to draw.
  const picture = useWorkingPicture(image && urlAt(image, server));
  // The sentence fills what the dock leaves free, up to this height. With a tip, the dock would cover this card's keys.
  useHideTips(useMediaQuery('(height < 69rem)'));

  return (
    <section
      className={classNames('reply-now', picture.src ? 'pictured' : 'typed')}
      aria-label={t('media.reply')}
      data-testid="reply-now"
    >
      <div className="now-head">
        <BackButton />
        <div>
          <p className="now-kicker">
            <Equaliser on={!paused} /> {t(paused ? 'speech.paused' : 'media.replyKicker')}
          </p>
          <h2>
            {session ? (
              <Link to={threadPath(session)} state={{ title }} title={t('speech.openConversation')}>
                {title}
              </Link>
            ) : (
              title
            )}
          </h2>
        </div>
      </div>
      {picture.src && <img {...picture} alt={t('media.replyPicture')} referrerPolicy="no-referrer" />}
      <Sentence session={session} paused={paused} />
      <ReadingKeys session={session} paused={paused} />
      <div className="now-chips">
        <button type="button" className="pill" data-testid="reply-full-screen" onClick={() => enterFullScreen()}>
          <Maximize size="1.1em" aria-hidden /> {t('fullScreen.enter')}
        </button>
        <button type="button" className="pill" onClick={() => onMusic()}>
          <Music size="1.1em" aria-hidden /> {t('media.showMusic')}
        </button>
        <ShowOnSheet />
        <ShowFromSheet />
      </div>
    </section>
  );
}
