/*
 * Lists what can be done with one message: reply, branch, forward, edit, unsend and remove the
 * reaction. Which items appear depends on the user's rights, the kind of conversation, the role of
 * the message and which callbacks were given. Reply, branch and edit all end in `replyTo` with a
 * different target. Apart from removing a reaction, an action closes the sheet before it runs.
 */
import { Forward, GitBranch, MessageSquarePlus, Pencil, Reply, Trash2, X } from 'lucide-react';
import { useState } from 'react';
import { useParticipants, useThreadActions } from '~/conversation/thread/actions/context';
import type { MessageRef } from '~/conversation/thread/actions/ThreadActions';
import type { ReplyTarget } from '~/core/sessions/drafts/drafts';
import { splitSharedFiles } from '~/core/thread/sharedFiles';
import { useTranslate } from '~/i18n/runtime';
import { MenuItem } from '~/shell/overlay/MenuItem';

/** Takes two presses, since the message disappears for everyone. */
function UnsendItem({ onUnsend }: { onUnsend: () => void }) {
  const t = useTranslate();
  // The first press only sets this, which changes the text and the look of the item; the second
  // calls `onUnsend`. It isn't reset while the item stays mounted, but a reopened menu starts
  // unarmed.
  const [armed, setArmed] = useState(false);
  return (
    <MenuItem
      className={armed ? 'danger' : undefined}
      data-testid="unsend-own"
      data-sure={armed || undefined}
      onClick={armed ? onUnsend : () => setArmed(true)}
    >
      <Trash2 />
      {t(armed ? 'thread.unsend.confirm' : 'thread.unsend.action')}
    </MenuItem>
  );
}

interface MessageMenuProps {
  msg: MessageRef;
  name?: string;
  onClose: () => void;
  /**
   * Without this callback, or the next one, its item is left out.
   */
  onForward?: () => void;
  /**
   * Called as it is, without `onClose` before it, so the caller has to close the sheet.
   */
  onRemoveReaction?: () => void;
}

/** The actions at the end of the reaction sheet. */
export function MessageMenu({ msg: { id, text, role }, name, onClose, onForward, onRemoveReaction }: MessageMenuProps) {
  const t = useTranslate();
  const actions = useThreadActions();
  const { isRoom, hasAgent } = useParticipants();
  const { canWrite } = actions;
  // Only the user's own messages in a room qualify. Editing also needs words besides the shared
  // files, so a message of files alone has no edit item.
  const isEditable = isRoom && role === 'user';

  // Returns a handler and runs nothing yet. What the action returns is ignored, so a promise isn't
  // waited for.
  const closeAnd = (action: () => unknown) => () => {
    onClose();
    action();
  };
  // The target is spread last and adds what sets the items apart: `name` for a reply, `branch` for
  // the two branches, `edit` for a change.
  const compose = (target: Partial<ReplyTarget>) =>
    closeAnd(() => {
      // The page is inert until the sheet is gone.
      requestAnimationFrame(() => actions.replyTo({ id, text, ...target }));
    });
  return (
    <div className="action-list" role="menu" aria-label={t('thread.pattern.group')}>
      {canWrite && (
        <MenuItem data-testid="reply-to" onClick={compose({ name })}>
          <Reply />
          {t('thread.reply.action')}
        </MenuItem>
      )}
      {canWrite && hasAgent && role === 'assistant' && (
        <>
          <MenuItem data-testid="branch-history" onClick={compose({ name, branch: 'history' })}>
            <GitBranch />
            {t('thread.branch.history')}
          </MenuItem>
          <MenuItem data-testid="branch-quote" onClick={compose({ name, branch: 'quote' })}>
            <MessageSquarePlus />
            {t('thread.branch.quote')}
          </MenuItem>
        </>
      )}
      {onForward && (
        <MenuItem data-testid="forward" onClick={closeAnd(onForward)}>
          <Forward />
          {t('thread.forward.action')}
        </MenuItem>
      )}
      {isEditable && splitSharedFiles(text).words && canWrite && (
        <MenuItem data-testid="edit-own" onClick={compose({ edit: true })}>
          <Pencil />
          {t('thread.edit.action')}
        </MenuItem>
      )}
      {isEditable && <UnsendItem onUnsend={closeAnd(() => actions.unsend(id))} />}
      {onRemoveReaction && (
        <MenuItem onClick={onRemoveReaction}>
          <X />
          {t('thread.react.remove')}
        </MenuItem>
      )}
    </div>
  );
}
