import { Pause, Play, RotateCcw } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { MessageKey } from '~/conversation/rows/keys/MessageKey';
import { useRowItem } from '~/conversation/rows/Messages';
import { footerOf } from '~/conversation/viewport/distance';
import type { Spoken } from '~/core/model/messageTypes';
import { useFeature } from '~/core/net/features/featureHooks';
import { usePageServer } from '~/core/net/pageServer';
import type { SentenceTimeline } from '~/core/thread/spoken/sentenceTimeline';
import { formatClock } from '~/i18n/formatClock';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { pageSelector } from '~/shell/pageSelectors';
import { markHeard, markUnheard } from '~/speech/store/heardMarks';
import { replayOnServer, speech } from '~/speech/store/speech';
import './messagePlayKey.css';

type Face = Pick<ComponentProps<typeof MessageKey>, 'testId' | 'className' | 'label' | 'icon' | 'children'>;

/** On a phone only the time shows, so that all keys of a reply stand in one row. */
const resumeFace = (t: Translate, time: string, length?: string): Face => ({
  testId: 'msg-key',
  className: 'resume',
  label: t('thread.resumeAt', { time }),
  icon: <Play />,
  children: (
    <>
      <span className="msg-key-more">{t('thread.resume')} </span>
      <span className="msg-key-time">{time}</span>
      {length && <span className="msg-key-more msg-key-time">{` / ${length}`}</span>}
    </>
  ),
});

function liveFace(t: Translate, { paused, elapsed }: SentenceTimeline): Face {
  if (!paused) return { testId: 'msg-key', className: 'on', label: t('thread.pause'), icon: <Pause /> };
  return { ...resumeFace(t, formatClock(elapsed)), testId: 'msg-key-paused', className: 'on resume' };
}

function replayFace(t: Translate, { unheard, resume }: Spoken): Face {
  if (resume) return resumeFace(t, formatClock(resume.at_s), formatClock(resume.dur_s));
  return {
    testId: 'msg-key',
    className: unheard ? 'unheard' : undefined,
    label: t(unheard ? 'thread.playUnheard' : 'thread.play'),
    icon: <Play />,
  };
}

/** Whether the row's reply is or was read aloud. */
function useIsSpoken(): boolean {
  const { message, live } = useRowItem();
  return message?.spoken?.id !== undefined || Boolean(live);
}

function SpokenReplyKey() {
  const t = useTranslate();
  const { message, live, session } = useRowItem();
  const { id, unheard, resume } = message?.spoken ?? {};
  const isHeard = !unheard && !resume;
  const server = usePageServer();
  const canMarkHeard = useFeature('mark_heard_ids');
  const canMarkUnheard = useFeature('mark_unheard_ids');
  const canMark = !live && id !== undefined && (isHeard ? canMarkUnheard : canMarkHeard);
  const ids = id === undefined ? [] : [id];
  const mark = () => (isHeard ? markUnheard(ids, undefined, server, session) : markHeard(ids, undefined, server));
  const hold = useLongPress(canMark ? mark : undefined);
  const replayFrom = (sentence?: number) => id !== undefined && replayOnServer(server, id, sentence);
  // Not `toggle`, which replays a reply while the player does not know yet that one is being read.
  const press = () => (live ? speech.setPaused(!live.paused, { server }) : replayFrom(resume?.sentence));
  const { className, ...face } = live ? liveFace(t, live) : replayFace(t, message?.spoken ?? {});
  return (
    <>
      <MessageKey
        {...face}
        {...hold}
        {...(canMark && { title: t(isHeard ? 'thread.holdToMarkUnheard' : 'thread.holdToMarkHeard') })}
        className={classNames('msg-key', className)}
        data-sure
        onClick={press}
      />
      {!live && resume && (
        <MessageKey
          testId="msg-key-start"
          className="msg-key-start"
          label={t('thread.playFromStart')}
          icon={<RotateCcw />}
          onClick={() => replayFrom()}
        />
      )}
    </>
  );
}

/**
 * Plays, pauses or resumes the current reply. Holding it marks the reply heard or unheard. It stays one element through
 * all of this, and so keeps the focus.
 */
export const MessagePlayKey = () => useIsSpoken() && <SpokenReplyKey />;

const leastTallPx = 120;

/** Reports whether an element is taller than the visible part of its view. Returns a function that stops it. */
function watchHeight(element: HTMLElement, view: HTMLElement, report: (tall: boolean) => void): () => void {
  const footer = footerOf(view);
  const sizes = new ResizeObserver(() => {
    report(element.offsetHeight > Math.max(leastTallPx, view.clientHeight - (footer?.offsetHeight ?? 0)));
  });
  // Only rows on screen are measured: measuring one that the browser has skipped would lay it out.
  const onScreen = new IntersectionObserver((entries) => {
    sizes.disconnect();
    if (entries.at(-1)?.isIntersecting) for (const part of [element, view, footer]) if (part) sizes.observe(part);
  });
  onScreen.observe(element.closest('.msg') ?? element);
  return () => {
    onScreen.disconnect();
    sizes.disconnect();
  };
}

function KeyWhileTall() {
  const [tall, setTall] = useState(false);
  const observe = (element: HTMLElement | null) => {
    const bubble = element?.parentElement;
    const view = bubble?.closest<HTMLElement>(pageSelector.viewport);
    return bubble && view ? watchHeight(bubble, view, setTall) : undefined;
  };
  return (
    <div ref={observe} className="msg-top-key" hidden={!tall}>
      {tall && <MessagePlayKey />}
    </div>
  );
}

/** Repeats the play key at the top of a spoken reply that is too tall to show its foot at the same time. */
export const TopPlayKey = () => useIsSpoken() && <KeyWhileTall />;
