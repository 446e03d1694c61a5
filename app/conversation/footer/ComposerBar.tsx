import { type KeyboardEvent, type ReactNode, useEffect } from 'react';
import { AutoGrow } from '~/composer/box/AutoGrow';
import { isComposing } from '~/composer/box/isComposing';
import { useBoxFocus } from '~/composer/chrome/boxFocus';
import { ComposerGrip } from '~/composer/chrome/ComposerGrip';
import { setComposerThin } from '~/composer/chrome/thin';
import { sendKeysText } from '~/composer/sendKeys';
import type { Composer } from '~/composer/useComposer';
import type { ReplyTarget } from '~/conversation/AnswerContext';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import { ReplyStrip } from '~/conversation/rows/strips/ReplyStrip';
import { TakenBackStrip } from '~/conversation/rows/strips/TakenBackStrip';
import { isNative } from '~/core/native/bridge';
import { chipsFromPaths, FileChipList } from '~/files/chips/FileChipList';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { useSwipeUpDown } from '~/shell/gestures/useSwipeUpDown';
import { SendOrFilesKey } from './SendOrFilesKey';
import { ShellHint } from './ShellHint';

interface ComposerBarProps {
  composer: Composer;
  placeholder?: string;
  /** What can be chosen for the next message. */
  tools?: ReactNode;
  replyingTo: ReplyTarget | null;
  onReplyClose: () => void;
  takenBack: boolean;
  onTakenBackClose: () => void;
}

/** In a text that is longer than its box a finger scrolls, and in any text a mouse selects. */
const isForText = (target: Element) =>
  target instanceof HTMLTextAreaElement &&
  (target.scrollHeight > target.clientHeight + 1 || matchMedia('(pointer: fine)').matches);

/** Tells the page's styles that something is written: the composer then stays when the bars go. */
function useDraftMark(hasDraft: boolean): void {
  useEffect(() => {
    document.documentElement.classList.toggle('has-draft', hasDraft);
    return () => document.documentElement.classList.remove('has-draft');
  }, [hasDraft]);
}

/** Where the user writes: what the words answer, the box, and the key that sends them. */
export function ComposerBar(props: ComposerBarProps) {
  const { composer, placeholder } = props;
  const t = useTranslate();
  const { send } = useThreadRuntime();
  const text = useStore(composer.text);
  const files = useStore(composer.files);
  useBoxFocus();
  useDraftMark(text.trim() !== '');
  const swipe = useSwipeUpDown(
    () => setComposerThin(false),
    () => setComposerThin(true),
    { theirs: isForText },
  );

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey) || isComposing(event)) return;
    event.preventDefault();
    send();
  };

  return (
    <>
      <div className="composer" {...swipe}>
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
            enterKeyHint={isNative() ? 'send' : 'enter'}
            onChange={(event) => composer.text.set(event.target.value)}
            onKeyDown={onKeyDown}
          />
          <SendOrFilesKey files={files.length > 0} />
        </div>
        <div className="composer-tools">{props.tools}</div>
      </div>
      <ShellHint />
      <p className="send-hint">{t('composer.sendHint', { keys: sendKeysText() })}</p>
    </>
  );
}
