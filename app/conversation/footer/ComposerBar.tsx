import { type ReactNode, useRef, useState } from 'react';
import { ShareUploadChips } from '~/composer/attach/ShareUploadChips';
import { BoxLeadHolder, ComposerFrame, SendHint } from '~/composer/box/ComposerFrame';
import { setComposerThin, useComposerThin } from '~/composer/box/thin';
import { MentionList, SlashCommandList } from '~/composer/complete/CompletionList';
import { useHasText } from '~/composer/composerText';
import { ClearTextKey } from '~/composer/tools/textKeys';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import { LaterEdits, ReplyStrip } from '~/conversation/rows/strips/ReplyStrip';
import { TakenBackStrip } from '~/conversation/rows/strips/TakenBackStrip';
import type { Sending } from '~/conversation/thread/send/useSending';
import { VoiceSlot } from '~/conversation/voice/input/LazyVoiceInput';
import { SpeechPauseKey } from '~/conversation/voice/keys/SpeechPauseKey';
import { ComposerMicKey } from '~/conversation/voice/keys/ThreadMicKey';
import { hasOwnText } from '~/core/thread/sends';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { useSwipeUpDown } from '~/shell/gestures/useSwipeUpDown';
import { useBackClose } from '~/shell/overlay/backStack';
import { pageSelector } from '~/shell/pageSelectors';
import { Note } from '~/shell/ui/Note';
import { AttachedFiles } from './composer/AttachedFiles';
import { AttachKeys } from './composer/AttachKeys';
import { ReplaySlot } from './composer/ReplaySlot';
import { ThreadTextBox } from './composer/ThreadTextBox';
import { ToolsScroller } from './composer/ToolsScroller';
import { useAttachments } from './composer/useAttachments';
import { HoldTip, SendKey } from './SendKey';
import './composer/composerBar.css';

interface ComposerBarProps {
  sending: Pick<Sending, 'replyingTo' | 'setReplyingTo' | 'holdTip' | 'openNewChat' | 'isWaiting'>;
  /** The chips that choose settings for the next message. */
  tools?: ReactNode;
  /** More keys, just before the send key. */
  keys?: ReactNode;
  statusLine?: ReactNode;
  /** Gets the element under the composer into which the speech bar renders. */
  onReplaySlot?: (slot: HTMLElement | null) => void;
}

/** Whether a drag that starts here scrolls something, selects text, or belongs to a sheet, whose events bubble up to here. */
function isNoSwipe(target: Element): boolean {
  if (!(target instanceof HTMLTextAreaElement))
    return !target.closest(pageSelector.composer) || target.closest(pageSelector.attachments) !== null;
  return target.scrollHeight > target.clientHeight + 1 || matchMedia('(pointer: fine)').matches;
}

/** Warns that a text that starts with an exclamation mark runs as a shell command. */
function ShellHint() {
  const t = useTranslate();
  const { composer } = useThreadRuntime();
  return useStore(composer.text, (text) => /^\s*!\s*\S/.test(text)) && <Note>{t('composer.shellHint')}</Note>;
}

/** Back and Escape end a reply that the user has begun here. An edit stays: its words would be lost. */
function useReplyClose({ replyingTo, setReplyingTo }: ComposerBarProps['sending']): void {
  const [earlier] = useState(replyingTo);
  const isBegun = replyingTo !== null && replyingTo !== earlier && !hasOwnText(replyingTo);
  useBackClose(isBegun, () => setReplyingTo(null));
}

/** A thread's composer and the lines under it. Each piece reads what it needs from `useThreadRuntime`. */
export function ComposerBar({ sending, tools, keys, statusLine, onReplaySlot }: ComposerBarProps) {
  const { composer, options, voice } = useThreadRuntime();
  const { text } = composer;
  useReplyClose(sending);
  const frame = useRef<HTMLDivElement>(null);
  const box = useRef<HTMLTextAreaElement>(null);
  const [tips, setTips] = useState<HTMLElement | null>(null);
  const attachments = useAttachments();
  const swipe = useSwipeUpDown(
    () => setComposerThin(false),
    () => setComposerThin(true),
    { theirs: isNoSwipe },
  );

  // In thin mode the attach keys stand before the box while it is empty. Moving them would end a clip that is recorded.
  const thin = useComposerThin();
  const [clipActive, setClipActive] = useState(false);
  const isLead = !useHasText(text) && thin;
  const [keysInLead, setKeysInLead] = useState(isLead);
  if (!clipActive && keysInLead !== isLead) setKeysInLead(isLead);
  const attachKeys = <AttachKeys attachments={attachments} onClipActive={setClipActive} />;

  return (
    <>
      <div ref={setTips} className="composer-tips">
        <HoldTip tip={sending.holdTip} />
      </div>
      <ComposerFrame {...swipe} ref={frame}>
        <TakenBackStrip />
        {!options.readOnly && <LaterEdits draftKey={composer.draftKey} />}
        {sending.replyingTo && <ReplyStrip to={sending.replyingTo} onClose={() => sending.setReplyingTo(null)} />}
        <VoiceSlot name="bubble" />
        <ShareUploadChips draftKey={composer.draftKey} />
        <AttachedFiles attachments={attachments} />
        <div className="composer-entry">
          {keysInLead && <BoxLeadHolder text={text}>{attachKeys}</BoxLeadHolder>}
          <ThreadTextBox box={box} onPointerDown={() => voice.controls.get()?.holdCountdown()} />
          <MentionList text={text} box={box} />
          {options.slashFor && <SlashCommandList text={text} box={box} where={options.slashFor} />}
          <ClearTextKey text={text} />
        </div>
        <div className="composer-row">
          <ToolsScroller tipSlot={tips}>
            {!keysInLead && attachKeys}
            {tools}
          </ToolsScroller>
          <ComposerMicKey />
          {keys}
          <SendKey onHold={sending.holdTip.never} openNewChat={sending.openNewChat} isWaiting={sending.isWaiting} />
        </div>
        {statusLine && <div className="composer-status">{statusLine}</div>}
      </ComposerFrame>
      <SpeechPauseKey />
      <ReplaySlot composer={frame} onSlot={onReplaySlot} />
      <VoiceSlot name="handOff" />
      {attachments.status && <Note failed={attachments.status.failed}>{attachments.status.text}</Note>}
      {options.slashFor && <ShellHint />}
      <SendHint />
    </>
  );
}
