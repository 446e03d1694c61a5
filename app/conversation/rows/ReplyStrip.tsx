/*
 * Renders the strips that tell what the words in the composer are for, or which words wait outside
 * it. They share one layout, `Strip`, and differ in heading, text and close action. The reply
 * target and its close handler come in as props, while waiting words come from the draft's box and
 * taken-back words from the thread's actions. Choosing an agent for a branched chat writes a new
 * target through those actions instead of keeping state here.
 */
import { type ReactNode, useContext } from 'react';
import { rememberCleared } from '~/composer/draft/clearedBox';
import { ThreadActionsContext, useParticipants, useThreadActions } from '~/conversation/actions/context';
import type { ThreadActions } from '~/conversation/actions/ThreadActions';
import { newChatLabel } from '~/conversation/new/label';
import { agentLabel } from '~/core/model/harnesses';
import { quoteOf } from '~/core/model/sharedFiles';
import { useFeatures } from '~/core/net/features/featureHooks';
import { boxOf, useBoxId, useWaiting } from '~/core/sessions/drafts/box';
import type { ReplyTarget, WaitingWords as Waiting } from '~/core/sessions/drafts/drafts';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { clip } from '~/lib/text';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { Key } from '~/shell/ui/Key';
import './replyStrip.css';

/**
 * Both the reply strip and the waiting words are cut to this length, after `quoteOf` has worked on
 * the whole text.
 */
const maxLength = 140;

/**
 * The order decides: an edit wins over a branch, and a branch over a plain reply. A target with
 * `edit` and a name is therefore headed as an edit, and the name is used only when neither of the
 * others applies.
 */
function headingOf({ edit, branch, name }: ReplyTarget, t: Translate): string {
  if (edit) return t('thread.edit.strip');
  if (branch === 'history') return t('thread.branch.stripHistory');
  if (branch === 'quote') return t('thread.branch.stripQuote');
  if (branch === 'before') return t('thread.branch.stripBefore');
  return name ? t('thread.reply.to', { name }) : t('thread.reply.toMessage');
}

/** Chooses the agent of a branched chat. */
function BranchAgentChooser({ to }: { to: ReplyTarget }) {
  const t = useTranslate();
  const actions = useThreadActions();
  const { agent: ownAgent } = useParticipants();
  const targets = useFeatures()?.convert_targets;
  // Leaves out the thread's own agent, which is put first in the list below, so that it doesn't
  // appear twice.
  const others = targets?.filter((agent) => agent !== ownAgent);
  // With no other agent there is nothing to choose. This also covers features that have not
  // arrived, since `targets` is then undefined.
  if (!ownAgent || !others?.length) return null;
  // A target without an agent means the thread's own one. With own agent A and targets A and B,
  // the choices are A and B with A checked; picking B writes `agent: B`, and picking A again
  // writes undefined, not A.
  const chosen = to.agent ?? ownAgent;
  return (
    <div className="branch-agents" role="radiogroup" aria-label={t('thread.branch.agent')} data-testid="branch-agents">
      {t('thread.branch.agentIn')}
      {[ownAgent, ...others].map((agent) => (
        <label
          key={agent}
          data-agent={agent}
          className={agent === chosen ? 'pill branch-agent on' : 'pill branch-agent'}
        >
          <input
            type="radio"
            name="branch-agent"
            className="visually-hidden"
            checked={agent === chosen}
            onChange={() => actions.writeFor({ ...to, agent: agent === ownAgent ? undefined : agent })}
          />
          {agentLabel(agent)}
        </label>
      ))}
    </div>
  );
}

interface StripProps {
  className?: string;
  testId: string;
  /**
   * Only the taken-back strip sets it, to `status`, so that screen readers can announce it when it
   * appears.
   */
  role?: string;
  heading: string;
  /**
   * Shown as it is; callers with text of unknown length clip it first.
   */
  text: string;
  closeLabel: string;
  onClose: () => void;
  /**
   * Extra controls under the text, such as the agent choice or the key that brings waiting words
   * back.
   */
  children?: ReactNode;
}

/** A line above the composer that says what the next message is for. */
function Strip({ className = '', testId, role, heading, text, closeLabel, onClose, children }: StripProps) {
  return (
    <div
      className={`reply-strip ${className}`.trim()}
      data-testid={testId}
      role={role}
      onPointerDownCapture={preventWhileKeyboardUp}
    >
      <div>
        <strong>{heading}</strong>
        <p>{text}</p>
        {children}
      </div>
      <Key look="icon" aria-label={closeLabel} title={closeLabel} onClick={onClose}>
        ×
      </Key>
    </div>
  );
}

/**
 * Choices for a new chat come first, even if there is a reply target too. A target without an id
 * gets the plain draft heading.
 */
function headingOfWaiting({ replyTo, choices }: Waiting, t: Translate): string {
  if (choices) return newChatLabel(choices, t) || t('threads.draft');
  return replyTo?.id ? headingOf(replyTo, t) : t('threads.draft');
}

/** What something else has taken the box from, so that the user can go on with it. */
export function WaitingWords({ draftKey }: { draftKey: string }) {
  const t = useTranslate();
  const box = boxOf(draftKey);
  // The words are handed to `rememberCleared` under their draft key before `take` is called with
  // their id, so they are noted while still in hand.
  const discard = (waiting: Waiting) => {
    rememberCleared(draftKey, waiting);
    box.take(waiting.id);
  };
  // Each waiting entry gets its own strip, keyed by its id, so discarding one leaves the others'
  // elements in place.
  return useWaiting(draftKey).map((waiting) => (
    <Strip
      key={waiting.id}
      testId="waiting-words"
      heading={headingOfWaiting(waiting, t)}
      text={clip(quoteOf(waiting.text), maxLength)}
      closeLabel={t('thread.discard')}
      onClose={() => discard(waiting)}
    >
      <Key look="link" onClick={() => box.show(waiting.id)}>
        {t('composer.check.edit')}
      </Key>
    </Strip>
  ));
}

/** Says that the next send replies to a message, edits it, or branches a new chat from it. */
export function ReplyStrip({ to, onClose }: { to: ReplyTarget; onClose: () => void }) {
  const t = useTranslate();
  // These two kinds of branch offer a choice of agent; a branch from a quote, a reply and an edit
  // do not.
  const takesHistory = to.branch === 'history' || to.branch === 'before';
  return (
    <Strip
      className={to.branch && 'branch'}
      testId="reply-strip"
      heading={headingOf(to, t)}
      text={clip(quoteOf(to.text), maxLength)}
      closeLabel={t('thread.reply.cancel')}
      onClose={onClose}
    >
      {takesHistory && <BranchAgentChooser to={to} />}
    </Strip>
  );
}

/**
 * Closing sets `takenBack` to null, which hides the strip; it doesn't touch the words in the box.
 */
function StripFor({ actions: { session, takenBack } }: { actions: ThreadActions }) {
  const t = useTranslate();
  const id = useStore(takenBack);
  // Other words may have the box by now.
  const isInBox = useBoxId(session) === id;
  // The null test is needed beside the comparison: if the box had no id either, two nulls would
  // count as a match.
  if (id === null || !isInBox) return null;
  return (
    <Strip
      className="taken-back"
      testId="taken-back-strip"
      role="status"
      heading={t('composer.takenBackStrip')}
      text={t('composer.takenBackHint')}
      closeLabel={t('common.close')}
      onClose={() => takenBack.set(null)}
    />
  );
}

/** Says that the words in the composer were a message until the user took it back. */
export function TakenBackStrip() {
  // A thread view without actions shows nothing. The check sits in a component of its own because
  // `StripFor` calls hooks on the actions and hooks can't be called conditionally.
  const actions = useContext(ThreadActionsContext);
  return actions && <StripFor actions={actions} />;
}
