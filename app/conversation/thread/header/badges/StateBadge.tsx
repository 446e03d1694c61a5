/*
 * Draws one badge for a thread's state, with the work that runs beside it in small print. It is a
 * plain label unless the thread belongs to a project and the state is one of the listed ones; then
 * it is a button that opens the project's sheet.
 */
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import type { BackgroundWork } from '~/core/sessions/reads/listAnswers';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { classNames } from '~/lib/dom/classNames';
import { clip } from '~/lib/text';
import { backgroundText } from '~/sessions/stateTexts';

const threadStateLabels: Record<string, TextKey> = {
  working: 'thread.stateWorking',
  waiting: 'thread.stateWaiting',
  approval: 'thread.stateApproval',
  live: 'thread.stateLive',
  ended: 'thread.stateEnded',
};

/**
 * Live and ended have labels but aren't in here, so their badge stays plain text even in a
 * project.
 */
const listedStates = ['waiting', 'working', 'approval'];

/** The thread's state. In a project it opens the project's other threads in that state. */
export function StateBadge({ state, background }: { state: string; background: BackgroundWork | null }) {
  const t = useTranslate();
  const { project, openSheet } = useThreadPage();
  const key = own(threadStateLabels, state);
  // A state without a label is free text of any length, so it is cut to keep the badge small, and
  // it is kept out of the class names below.
  const label = key ? t(key) : clip(state, 20);
  const work = state === 'working' ? backgroundText(t, background) : '';
  const className = classNames('badge', key && state, work !== '' && 'two-lines');
  const content = work ? (
    <span title={`${label} · ${work}`}>
      {label} <small>{work}</small>
    </span>
  ) : (
    label
  );
  if (!project || !listedStates.includes(state)) return <span className={className}>{content}</span>;
  return (
    <button
      type="button"
      className={className}
      title={t('thread.statusHint')}
      onClick={() => openSheet({ name: 'projectState' })}
    >
      {content}
    </button>
  );
}
