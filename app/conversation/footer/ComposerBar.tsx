import { type KeyboardEvent, type ReactNode, useEffect } from 'react';
import { AutoGrow } from '~/composer/box/AutoGrow';
import { isComposing } from '~/composer/box/isComposing';
import { useBoxFocus } from '~/composer/chrome/boxFocus';
import { ComposerGrip } from '~/composer/chrome/ComposerGrip';
import { setComposerThin } from '~/composer/chrome/thin';
import { sendKeysText } from '~/composer/sendKeys';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import { ReplyStrip } from '~/conversation/rows/strips/ReplyStrip';
import { TakenBackStrip } from '~/conversation/rows/strips/TakenBackStrip';
import type { Sending } from '~/conversation/thread/send/useSending';
import { isNative } from '~/core/native/bridge';
import { chipsFromPaths, FileChipList } from '~/files/chips/FileChipList';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { useSwipeUpDown } from '~/shell/gestures/useSwipeUpDown';
import { SendOrFilesKey } from './SendOrFilesKey';
import { ShellHint } from './composer/ShellHint';

interface ComposerBarProps {
  sending: Pick<Sending, 'replyingTo' | 'setReplyingTo' | 'takenBack' | 'setTakenBack'>;
  /** What can be chosen for the next message. */
  tools?: ReactNode;
  statusLine?: ReactNode;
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
export function ComposerBar({ sending, tools, statusLine }: ComposerBarProps) {
  const t = useTranslate();
  const { composer, options, send } = useThreadRuntime();
  const placeholder = options.placeholder ?? t('composer.placeholder');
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
        {sending.takenBack && <TakenBackStrip onClose={() => sending.setTakenBack(false)} />}
        {sending.replyingTo && <ReplyStrip to={sending.replyingTo} onClose={() => sending.setReplyingTo(null)} />}
        <ComposerGrip />
        <FileChipList chips={chipsFromPaths(files)} className="in-composer" onRemove={composer.handle.detach} />
        <div className="composer-row">
          <AutoGrow
            resizable
            className="composer-box"
            value={text}
            placeholder={placeholder}
            aria-label={placeholder}
            enterKeyHint={isNative() ? 'send' : 'enter'}
            onChange={(event) => composer.text.set(event.target.value)}
            onKeyDown={onKeyDown}
          />
          <SendOrFilesKey files={files.length > 0} />
        </div>
        <div className="composer-tools">{tools}</div>
        {statusLine}
      </div>
      <ShellHint />
      <p className="send-hint">{t('composer.sendHint', { keys: sendKeysText() })}</p>
    </>
  );
}
