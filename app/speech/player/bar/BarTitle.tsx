import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { Equaliser } from '~/speech/player/kit/PlayerKey';
import type { ShownReply } from '~/speech/player/useShownReply';
import { useHeldCount } from '~/speech/store/playingState';
import { useSpeech } from '~/speech/store/useSpeech';

interface BarTitleProps {
  reply: ShownReply;
  /** The reply belongs to the open thread, whose title is on the page already. */
  isHere: boolean;
  sentence: string;
  onOpenSheet: () => void;
  /** Absent on a thread's page. */
  onOpenThread: (() => void) | undefined;
}

/** The bar's title line: the thread that speaks or, in that thread, the sentence. A failed command shows here. */
export function BarTitle({ reply, isHere, sentence, onOpenSheet, onOpenThread }: BarTitleProps) {
  const t = useTranslate();
  const paused = useSpeech(({ now }) => now?.paused === true);
  const error = useSpeech((state) => state.error);
  const held = useHeldCount();
  const waiting = error ? 0 : held;

  const liveStatus = waiting > 0 ? '' : t(paused ? 'speech.paused' : 'speech.speaking');
  const hereText = reply.live ? sentence || liveStatus : t('speech.finishedPlayAgain');
  const openThread = reply.session && !error ? onOpenThread : undefined;
  const hereTooltip = (isHere && !error && sentence) || undefined;

  return (
    <button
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
    </button>
  );
}
