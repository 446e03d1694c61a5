/*
 * Opens a sheet over one message, with quick reactions, a full emoji picker, patterns to run and a
 * menu of further actions. Both emoji lists and the menu's remove item end in the same `react`,
 * where an empty text means no reaction. Its handlers close the sheet first and then start their
 * work, so nothing here waits for a result. What is offered depends on the callbacks given, on the
 * conversation and on who wrote the message.
 */
import { Forward, GitBranch, MessageSquarePlus, Pencil, Plus, Reply, Trash2, X } from 'lucide-react';
import { useState } from 'react';
import { useParticipants, useThreadActions } from '~/conversation/actions/context';
import type { MessageRef } from '~/conversation/actions/ThreadActions';
import { useMessage } from '~/conversation/rows/Messages';
import { messageWords } from '~/conversation/rows/messageWords';
import type { ReplyPattern } from '~/core/api/conversations/patterns';
import { isPhoneSession } from '~/core/model/ids';
import { splitSharedFiles } from '~/core/model/sharedFiles';
import type { ReplyTarget } from '~/core/sessions/drafts/drafts';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { Sheet } from '~/shell/overlay/Sheet';
import { usePatterns } from '~/speech/player/chips/patterns';
import { EmojiKey, EmojiPicker } from './EmojiPicker';
import { quickReactions, rememberReaction } from './emojiLists';
import { QuotedWords } from './QuotedWords';
import './reactSheet.css';

/**
 * Offers the session's patterns that work on a single message, and hands the chosen one to
 * `onPick`.
 */
function PatternChips({ onPick }: { onPick: (pattern: ReplyPattern) => void }) {
  const t = useTranslate();
  const { session } = useThreadActions();
  const patterns = usePatterns(session).filter(({ kind }) => kind === 'message');
  // Without this, a session that has no such pattern would get an empty, labelled group.
  if (!patterns.length) return null;
  return (
    <fieldset className="pattern-chips" aria-label={t('thread.pattern.group')} data-testid="pattern-chips">
      {patterns.map((pattern) => (
        <button
          key={pattern.name}
          type="button"
          className="pill chip-undo-key"
          data-testid="pattern-chip"
          data-pattern={pattern.name}
          onClick={() => onPick(pattern)}
        >
          {pattern.label}
        </button>
      ))}
    </fieldset>
  );
}

/** Takes two presses, since the message disappears for everyone. */
function UnsendItem({ onUnsend }: { onUnsend: () => void }) {
  const t = useTranslate();
  // Arms the item on the first press, so that only a second one calls `onUnsend`. The state goes
  // with the sheet: closing and reopening it takes two presses again.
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
   * Leaving this out hides the forward item. Giving it isn't enough in a phone session, where the
   * item stays hidden.
   */
  onForward?: () => void;
  /**
   * Runs without `closeAnd`, because the `react` behind it closes the sheet itself.
   */
  onRemoveReaction?: () => void;
}

/** The actions at the end of the reaction sheet. */
function MessageMenu({ msg: { id, text, role }, name, onClose, onForward, onRemoveReaction }: MessageMenuProps) {
  const t = useTranslate();
  const actions = useThreadActions();
  const { isRoom, hasAgent } = useParticipants();
  const { canWrite } = actions;
  // The phone's own chats can't forward, nor change what was sent.
  const isPhoneRoom = isPhoneSession(actions.session);
  // Governs both edit and unsend: the user's own message, in a room that can be written to and
  // isn't the phone's.
  const isEditable = canWrite && isRoom && role === 'user' && !isPhoneRoom;
  // These words come from the message in context, not from `msg.text`, so the menu has to be
  // rendered inside that message. They only decide whether editing is offered; the text that
  // `compose` passes on is still that of `msg`. A message of shared files alone has no words, and
  // can be unsent but not edited.
  const { words } = splitSharedFiles(messageWords(useMessage().content));

  // Wraps an action in a handler that closes the sheet before the action runs.
  const closeAnd = (action: () => unknown) => () => {
    onClose();
    action();
  };
  // Reply, branch and edit differ only in the target, which is spread over the id and text of the
  // message.
  const compose = (target: Partial<ReplyTarget>) => closeAnd(() => actions.replyTo({ id, text, ...target }));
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
      {onForward && !isPhoneRoom && (
        <MenuItem data-testid="forward" onClick={closeAnd(onForward)}>
          <Forward />
          {t('thread.forward.action')}
        </MenuItem>
      )}
      {isEditable && words && (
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

interface ReactSheetProps {
  msg: MessageRef;
  /** Who wrote the message. */
  name?: string;
  /** The user's reaction; empty when there is none. */
  mine: string;
  onClose: () => void;
  onForward?: () => void;
  /**
   * Without this the chips aren't rendered at all.
   */
  onPattern?: (pattern: ReplyPattern) => void;
}

/** Reacts to a message, and offers the other things that can be done with it. */
export function ReactSheet({ msg, name, mine, onClose, onForward, onPattern }: ReactSheetProps) {
  const t = useTranslate();
  const actions = useThreadActions();
  // Whether the full picker is unfolded below the quick reactions. The picker is unmounted when
  // folded, so its query and tab start afresh the next time.
  const [picking, setPicking] = useState(false);

  // Sets, replaces or removes the reaction. With 👍 as `mine`, pressing 👍 arrives here as an empty
  // text, just like the menu's remove item.
  const react = (emoji: string) => {
    onClose();
    // A removal has no emoji to remember, so an empty text must not get into the recent ones.
    if (emoji) rememberReaction(emoji);
    // The promise is left alone on purpose, as the sheet that could show its outcome has been told
    // to close.
    void actions.react(msg, emoji);
  };
  // The result of a pattern isn't shown here: the sheet closes, and the parent gets the pattern to
  // run.
  const run = (pattern: ReplyPattern) => {
    onClose();
    onPattern?.(pattern);
  };
  const title = t('thread.react.title');
  return (
    <Sheet label={title} className="action-sheet react-sheet" onClose={onClose}>
      <QuotedWords text={msg.text} />
      <fieldset className="react-row" aria-label={title}>
        {quickReactions.map((emoji) => (
          <EmojiKey key={emoji} className="react-pick" emoji={emoji} mine={mine} onChoose={react} />
        ))}
        <button
          type="button"
          className={classNames('react-pick more', picking && 'on')}
          data-testid="react-more"
          aria-label={t('thread.react.more')}
          aria-expanded={picking}
          onClick={() => setPicking(!picking)}
        >
          <Plus aria-hidden="true" />
        </button>
      </fieldset>
      {picking && <EmojiPicker mine={mine} onChoose={react} />}
      {onPattern && <PatternChips onPick={run} />}
      <MessageMenu
        msg={msg}
        name={name}
        onClose={onClose}
        onForward={onForward}
        onRemoveReaction={mine ? () => react('') : undefined}
      />
    </Sheet>
  );
}
