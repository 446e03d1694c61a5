import { Plus } from 'lucide-react';
import { useState } from 'react';
import { QuotedWords } from '~/conversation/forward/QuotedWords';
import { useThreadActions } from '~/conversation/thread/actions/context';
import type { MessageRef } from '~/conversation/thread/actions/ThreadActions';
import type { ReplyPattern } from '~/core/api/conversations/patterns';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { Sheet } from '~/shell/overlay/Sheet';
import { usePatterns } from '~/speech/player/chips/patterns';
import { EmojiKey } from './emoji/EmojiKey';
import { EmojiPicker } from './emoji/EmojiPicker';
import { quickReactions, rememberReaction } from './emoji/emojiLists';
import { MessageMenu } from './MessageMenu';
import { isSameEmoji } from './myReaction';
import './reactSheet.css';

function PatternChips({ onPick }: { onPick: (pattern: ReplyPattern) => void }) {
  const t = useTranslate();
  const { session } = useThreadActions();
  const patterns = usePatterns(session).filter(({ kind }) => kind === 'message');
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

interface ReactSheetProps {
  msg: MessageRef;
  /** Who wrote the message. */
  name?: string;
  /** The user's reaction; empty when there is none. */
  mine: string;
  onClose: () => void;
  onForward?: () => void;
  onPattern?: (pattern: ReplyPattern) => void;
}

/** Reacts to a message, and offers the other things that can be done with it. */
export function ReactSheet({ msg, name, mine, onClose, onForward, onPattern }: ReactSheetProps) {
  const t = useTranslate();
  const actions = useThreadActions();
  const [picking, setPicking] = useState(false);

  const react = (key: string) => {
    onClose();
    void actions.react(msg, key);
  };
  const choose = (emoji: string) => {
    const remove = isSameEmoji(emoji, mine);
    if (!remove) rememberReaction(emoji);
    react(remove ? '' : emoji);
  };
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
          <EmojiKey key={emoji} className="react-pick" emoji={emoji} mine={mine} onChoose={choose} />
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
      {picking && <EmojiPicker mine={mine} onChoose={choose} />}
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
