import { CheckCheck } from 'lucide-react';
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { isForPage } from '~/conversation/voice/reading/speechFacts';
import { useFeature } from '~/core/net/features/featureHooks';
import { serverOf } from '~/core/net/routing/threadServers';
import { useTranslate } from '~/i18n/runtime';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { Key } from '~/shell/ui/Key';
import { PlayIcon } from '~/speech/player/kit/icons';
import { replayOnServer } from '~/speech/store/speech';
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
  const hold = useLongPress(canMark ? markHeard : undefined);
  useReadOnOpen();

  const oldest = isSpeaking ? undefined : unheard[0];
  if (sealed || (oldest === undefined && !showsMarkRead)) return null;
  return (
    <div className="unheard-row">
      {oldest !== undefined && (
        <Key
          {...hold}
          className="pill play-unheard"
          data-testid="play-unheard-under"
          title={canMark ? t('thread.holdToMarkHeard') : undefined}
          onClick={() => replayOnServer(serverOf(session), oldest)}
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
