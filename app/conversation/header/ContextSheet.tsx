/*
 * Shows the thread's context use as a percentage and offers ways out in two stages. Below the
 * compact threshold there is just a hint; from it on, compacting is offered, and at the full
 * threshold a new chat as well. Both ways close the sheet first and then work through the thread's
 * send action.
 */
import { useThreadActions } from '~/conversation/actions/context';
import { type ThreadSheetProps, useLiveField, useThreadPage } from '~/conversation/context/pageContext';
import { newChatBeside } from '~/conversation/new/route';
import { useTranslate } from '~/i18n/runtime';
import { Sheet } from '~/shell/overlay/Sheet';
import { ProgressBar } from '~/shell/ui/feedback/ProgressBar';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { LinkRow } from '~/shell/ui/rows/LinkRow';
import { Section } from '~/shell/ui/rows/Section';
import {
  contextCompactPercent,
  contextFullPercent,
  contextHint,
  contextPercent,
  handoffContinuation,
  handoffRequest,
} from './contextWindow';
import './context.css';

/** How full the context window is, and how to make room once it fills up. */
export function ContextSheet({ onClose }: ThreadSheetProps<'context'>) {
  const t = useTranslate();
  const { session, title, cwd, follow } = useThreadPage();
  const actions = useThreadActions();
  const context = useLiveField('context');
  // Stands after all hooks, because their number must stay the same in each render, with or
  // without a context value.
  if (!context) return null;
  const pct = contextPercent(context);
  // The new-chat row is nested in the compact section, so it needs both thresholds to be reached.
  const isFull = pct >= contextFullPercent;

  // Compacting is an ordinary message with a command as its text. Its outcome is not awaited here.
  const compact = () => {
    onClose();
    void actions.send('/compact');
  };
  // Calls `follow` before the wait, so that what it returns stems from the moment of the tap and
  // not from whenever the request has gone out. If sending answers falsy, the function ends
  // without offering a new chat.
  const continueInNewChat = async () => {
    onClose();
    const followed = follow();
    // Without the note, the new chat would wait for a file that never comes.
    if (!(await actions.send(handoffRequest(session)))) return;
    // The note is a file of the thread, and speaks of work that may be in its own folder alone.
    followed.goTo({
      path: newChatBeside(session, cwd),
      state: { carry: { text: handoffContinuation(session, title), at: Date.now() } },
      offer: t('newChat.ready', { words: title }),
    });
  };
  return (
    <Sheet
      label={t('thread.contextSheet')}
      className="context-sheet"
      testId="context-sheet"
      title={t('thread.context', { pct })}
      onClose={onClose}
    >
      <ProgressBar percent={pct} className={isFull ? 'full' : ''} />
      <p className="hint">{contextHint(t, context)}</p>
      {pct < contextCompactPercent ? (
        <p>{t('thread.contextRoomy', { pct: contextCompactPercent })}</p>
      ) : (
        <Section>
          <LinkRow label={t('thread.contextCompact')} hint={t('thread.contextCompactHint')} onClick={compact} />
          {isFull && (
            <LinkRow
              label={t('thread.contextNewChat')}
              hint={t('thread.contextNewChatHint')}
              onClick={continueInNewChat}
            />
          )}
        </Section>
      )}
      <KeyRow>
        <Key onClick={onClose}>{t('common.cancel')}</Key>
      </KeyRow>
    </Sheet>
  );
}
