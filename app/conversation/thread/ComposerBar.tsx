/*
 * Draws the writing area of a conversation and sends what is in it. The words and the attached
 * files live in the composer's stores: typing writes to the text store, and its change comes back
 * as the value of the box. Sending goes through the `send` of the thread runtime, which takes no
 * arguments here, so the key handler passes no words along.
 */
import type { KeyboardEvent } from 'react';
import { AutoGrow } from '~/composer/box/AutoGrow';
import { isComposing } from '~/composer/box/isComposing';
import { useBoxFocus } from '~/composer/chrome/boxFocus';
import { ComposerGrip } from '~/composer/chrome/ComposerGrip';
import { SendOrFilesKey } from '~/composer/chrome/SendOrFilesKey';
import { ShellHint } from '~/composer/chrome/ShellHint';
import { sendKeysText } from '~/composer/sendKeys';
import type { Composer } from '~/composer/useComposer';
import type { ReplyTarget } from '~/conversation/AnswerContext';
import { chipsFromPaths, FileChipList } from '~/conversation/files/FileChipList';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import { ReplyStrip } from '~/conversation/rows/ReplyStrip';
import { TakenBackStrip } from '~/conversation/rows/TakenBackStrip';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';

interface ComposerBarProps {
  composer: Composer;
  placeholder?: string;
  replyingTo: ReplyTarget | null;
  onReplyClose: () => void;
  /**
   * Independent of `replyingTo`: when both are set, both strips show, this one on top.
   */
  takenBack: boolean;
  onTakenBackClose: () => void;
}

/** Where the user writes: what the words answer, the box, and the key that sends them. */
export function ComposerBar(props: ComposerBarProps) {
  // The placeholder doubles as the accessible name of the box. Only a missing one gives way to the
  // translated default; an empty string would stay empty.
  const { composer, placeholder } = props;
  const t = useTranslate();
  const { send } = useThreadRuntime();
  const text = useStore(composer.text);
  const files = useStore(composer.files);
  useBoxFocus();

  const onKeyDown = (event: KeyboardEvent) => {
    // Enter alone keeps its usual effect in the box, and so does an Enter that belongs to an input
    // method still composing a character. Ctrl+Enter or Meta+Enter sends.
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey) || isComposing(event)) return;
    event.preventDefault();
    send();
  };

  return (
    <>
      <div className="composer">
        {props.takenBack && <TakenBackStrip onClose={props.onTakenBackClose} />}
        {props.replyingTo && <ReplyStrip to={props.replyingTo} onClose={props.onReplyClose} />}
        <ComposerGrip />
        <FileChipList chips={chipsFromPaths(files)} className="in-composer" onRemove={composer.handle.detach} />
        <div className="composer-row">
          <AutoGrow
            resizable
            className="composer-box"
            value={text}
            placeholder={placeholder ?? t('composer.placeholder')}
            aria-label={placeholder ?? t('composer.placeholder')}
            onChange={(event) => composer.text.set(event.target.value)}
            onKeyDown={onKeyDown}
          />
          <SendOrFilesKey files={files.length > 0} />
        </div>
      </div>
      <ShellHint />
      <p className="send-hint">{t('composer.sendHint', { keys: sendKeysText() })}</p>
    </>
  );
}
