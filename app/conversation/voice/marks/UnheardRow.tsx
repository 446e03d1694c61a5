/*
 * Renders up to two keys: one plays the unheard replies of the session, the other marks the room
 * as read. Each appears on its own condition, and the row vanishes when neither applies or the
 * page is sealed. The component also runs the read-on-open hook, so mounting it matters even when
 * it shows nothing.
 */
import { CheckCheck } from 'lucide-react';
import { useThreadPage } from '~/conversation/context/pageContext';
import { isForPage } from '~/conversation/voice/reading/speechFacts';
import { useFeature } from '~/core/net/features/featureHooks';
import { useTranslate } from '~/i18n/runtime';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { Key } from '~/shell/ui/Key';
import { PlayIcon } from '~/speech/player/kit/playIcons';
import { playUnheard } from '~/speech/store/playUnheard';
import { useSpeech } from '~/speech/store/useSpeech';
import { useReadMarks, useReadOnOpen } from './readReceipts';
import { useHeardMarks } from './useHeardMarks';
import './unheardRow.css';

/** The keys under the last message: play what was not heard yet, and mark a room as read. */
export function UnheardRow() {
  const t = useTranslate();
  const { session, sealed } = useThreadPage();
  const { unheard, markHeard } = useHeardMarks();
  const { showsMarkRead, markRead } = useReadMarks();
  const isSpeaking = useSpeech(({ now }) => isForPage(now, session));
  const canMark = useFeature('mark_heard_ids');
  // Without the feature the long press gets no action, and the key below gets no title about
  // holding.
  const hold = useLongPress(canMark ? markHeard : undefined);
  // Has to stay above the early return: hooks must run in every render, and this one is also
  // needed while the row is empty.
  useReadOnOpen();

  // Speech for this page hides only the play key. With three unheard replies being read out, the
  // row can still offer to mark the room as read.
  const canPlay = !isSpeaking && unheard.length > 0;
  if (sealed || !(canPlay || showsMarkRead)) return null;
  return (
    <div className="unheard-row">
      {canPlay && (
        <Key
          {...hold}
          className="pill play-unheard"
          data-testid="play-unheard-under"
          title={canMark ? t('thread.holdToMarkHeard') : undefined}
          onClick={() => playUnheard(session)}
        >
          <PlayIcon />
          {t('thread.playAllUnheard', { count: unheard.length })}
        </Key>
      )}
      {showsMarkRead && (
        <Key className="pill" data-testid="mark-read-under" onClick={markRead}>
          <CheckCheck size="1.1em" aria-hidden />
          {t('thread.read.markRead')}
        </Key>
      )}
    </div>
  );
}
