import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { AttachKey } from '~/composer/attach/AttachKey';
import { ClipRecorder } from '~/composer/attach/ClipRecorder';
import { canRecordClips } from '~/composer/attach/ClipRecording';
import { keepDictatedOpen } from '~/composer/box/boxFocus';
import { BoxLeadHolder, ComposerFrame, ComposerTextBox, SendHint } from '~/composer/box/ComposerFrame';
import { setComposerThin, useComposerThin } from '~/composer/box/thin';
import { useOpenWhenShown } from '~/composer/composerBox';
import { typeInto, useHasText, useShownText } from '~/composer/composerText';
import { rememberCleared } from '~/composer/draft/clearedBox';
import { ClearTextKey } from '~/composer/tools/textKeys';
import { useThreadRuntime } from '~/conversation/context/threadRuntime';
import type { Sending } from '~/conversation/context/useSending';
import { ReplyStrip, TakenBackStrip, WaitingWords } from '~/conversation/rows/ReplyStrip';
import { ComposerMicKey, SpeechPauseKey } from '~/conversation/voice/input/voiceKeys';
import { VoiceSlot } from '~/conversation/voice/input/voiceLink';
import { isNative } from '~/core/device/bridge';
import { shareUploads } from '~/core/files/ShareQueue';
import { hasOwnText, newChatPurpose } from '~/core/sessions/drafts/box';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import { noteTouch } from '~/core/sessions/drafts/serverDraft';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useRootClass } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import { useSwipeUpDown } from '~/shell/gestures/useSwipeUpDown';
import { useBackClose } from '~/shell/overlay/backStack';
import { pageSelector } from '~/shell/pageSelectors';
import { useContentShown, usePartLater } from '~/shell/start/firstContent';
import { Note } from '~/shell/ui/Note';
import { closeTalkDock } from '~/speech/player/playerSlots';
import { HoldTip, SendKey } from './SendKey';
import { ToolsScroller } from './ToolsScroller';
import { type Attachments, useAttachments } from './useAttachments';
import './composerBar.css';

const LazyAttachedFiles = lazyPart(async () => (await import('./AttachedFiles')).AttachedFiles);
const LazyCompletions = lazyPart(async () => (await import('~/composer/complete/CompletionList')).Completions);
const LazyUndoToasts = lazyPart(async () => (await import('~/composer/tools/UndoToasts')).UndoToasts);

const openClasses = ['box-focus', 'answer-focus', 'mic-open', 'clip-recording'];

/**
 * The player under the composer gives way when the box opens. The footer's `--box-open-min` is the height that the two
 * had before, so that the footer doesn't shrink and move the conversation.
 */
function trackClosedHeight(slot: HTMLElement, composer: HTMLElement, footer: HTMLElement): () => void {
  const sizes = new ResizeObserver(() => {
    const { classList } = document.documentElement;
    if (openClasses.some((name) => classList.contains(name))) return;
    const heights = [slot.offsetHeight, classList.contains('composer-fold') ? composer.offsetHeight : 0];
    const gap = Number.parseFloat(getComputedStyle(footer).rowGap) || 0;
    const total = heights.reduce((sum, height) => sum + height, gap);
    footer.style.setProperty('--box-open-min', heights.includes(0) ? null : `${total}px`);
  });
  sizes.observe(slot);
  sizes.observe(composer);
  return () => {
    sizes.disconnect();
    footer.style.removeProperty('--box-open-min');
  };
}

interface ReplaySlotProps {
  composer: RefObject<HTMLElement | null>;
  /** Gets the element, for `ReplayBelowContext`. */
  onSlot?: (slot: HTMLElement | null) => void;
}

/** The empty element under the composer into which the speech bar and the speed offer render. */
function ReplaySlot({ composer, onSlot }: ReplaySlotProps) {
  const attach = (slot: HTMLDivElement) => {
    const footer = slot.parentElement;
    const stop = composer.current && footer && trackClosedHeight(slot, composer.current, footer);
    onSlot?.(slot);
    return () => {
      stop?.();
      onSlot?.(null);
    };
  };
  return <div ref={attach} className="replay-below" />;
}

interface ThreadTextBoxProps {
  onPointerDown?: () => void;
}

/** A thread's text box. It alone renders again for every keystroke. */
function ThreadTextBox({ onPointerDown }: ThreadTextBoxProps) {
  const t = useTranslate();
  const { composer, options, sendKey } = useThreadRuntime();
  const { box } = composer;
  const text = useShownText(composer.text);
  // The style sheets keep a composer with text on screen when the bars hide.
  useRootClass('has-draft', /\S/.test(text) && !options.docked);
  return (
    <ComposerTextBox
      ref={box}
      value={text}
      placeholder={options.placeholder ?? t('composer.placeholder')}
      enterKeyHint={isNative() ? 'send' : 'enter'}
      onPointerDown={() => {
        noteTouch(composer.draftKey);
        onPointerDown?.();
      }}
      onChange={(typed, caret) => typeInto(composer.text, typed, caret)}
      onSend={() => options.disabled || sendKey.press()}
    />
  );
}

interface AttachKeysProps {
  attachments: Attachments;
  onClipActive: (active: boolean) => void;
}

/** The paperclip and the voice-clip key of a thread's composer. */
function AttachKeys({ attachments: { target }, onClipActive }: AttachKeysProps) {
  const { options } = useThreadRuntime();
  return (
    <>
      <AttachKey {...target} blocked={options.attachBlocked} />
      {canRecordClips() && !options.attachBlocked && <ClipRecorder {...target} onActive={onClipActive} />}
    </>
  );
}

interface ComposerBarProps {
  sending: Pick<Sending, 'replyingTo' | 'setReplyingTo' | 'holdTip' | 'openNewChat'>;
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

/** Keeps the box open after a dictation. The last words may come a moment after the microphone has closed. */
function useDictatedOpen(hasText: boolean): void {
  const { voice } = useThreadRuntime();
  const isTalking = useStore(voice.controls, (controls) => controls?.busy ?? false);
  const hasTalked = useRef(false);
  useEffect(() => {
    if (isTalking) hasTalked.current = true;
    else if (hasTalked.current && hasText) {
      hasTalked.current = false;
      keepDictatedOpen();
    }
  }, [isTalking, hasText]);
}

/** A thread's composer and the lines under it. Each piece reads what it needs from `useThreadRuntime`. */
export function ComposerBar({ sending, tools, keys, statusLine, onReplaySlot }: ComposerBarProps) {
  const { composer, options, voice } = useThreadRuntime();
  const { text } = composer;
  useReplyClose(sending);
  // Whoever is led to a docked thread is on the way to its page.
  useOpenWhenShown(options.docked ? undefined : composer.draftKey, closeTalkDock);
  // Only agents understand references, commands and what runs in the shell.
  const isText = useStore(newChatPurpose, (choices) => choices?.person !== undefined);
  const toAgent = !options.toPerson && !(isText && composer.draftKey === newChatDraftKey);
  const slashFor = toAgent ? options.slashFor : undefined;
  const frame = useRef<HTMLDivElement>(null);
  const [tips, setTips] = useState<HTMLElement | null>(null);
  const attachments = useAttachments();
  const hasFiles = useStore(composer.files, (files) => files.length > 0);
  const hasShared = useStore(shareUploads, (uploads) => uploads.length > 0);
  const canShowFiles = usePartLater(LazyAttachedFiles, hasFiles || hasShared);
  const swipe = useSwipeUpDown(
    () => setComposerThin(false),
    () => setComposerThin(true),
    { theirs: isNoSwipe },
  );

  // In thin mode the attach keys stand before the box while it is empty. Moving them would end a clip that is recorded.
  const thin = useComposerThin();
  const [clipActive, setClipActive] = useState(false);
  const hasText = useHasText(text);
  const canComplete = usePartLater(LazyCompletions, hasText);
  const canUndo = useContentShown();
  const isLead = !hasText && thin;
  const [keysInLead, setKeysInLead] = useState(isLead);
  if (!clipActive && keysInLead !== isLead) setKeysInLead(isLead);
  useDictatedOpen(hasText);
  const giveUpTarget = () => {
    // Its words go with an edit.
    if (sending.replyingTo && hasOwnText(sending.replyingTo) && text.get().trim() !== sending.replyingTo.text.trim()) {
      rememberCleared(composer.draftKey);
    }
    sending.setReplyingTo(null);
  };
  const attachKeys = <AttachKeys attachments={attachments} onClipActive={setClipActive} />;

  return (
    <>
      <div ref={setTips} className="composer-tips">
        <HoldTip tip={sending.holdTip} />
      </div>
      {canUndo && <LazyUndoToasts draftKey={composer.draftKey} />}
      <ComposerFrame {...swipe} ref={frame}>
        <TakenBackStrip />
        {!options.readOnly && <WaitingWords draftKey={composer.draftKey} />}
        {sending.replyingTo && <ReplyStrip to={sending.replyingTo} onClose={giveUpTarget} />}
        <VoiceSlot name="bubble" />
        {canShowFiles && <LazyAttachedFiles attachments={attachments} />}
        <div className="composer-entry">
          {keysInLead && <BoxLeadHolder text={text}>{attachKeys}</BoxLeadHolder>}
          <ThreadTextBox onPointerDown={() => voice.controls.get()?.holdCountdown()} />
          {canComplete && toAgent && (
            <LazyCompletions text={text} box={composer.box} server={attachments.target.server} commandsOf={slashFor} />
          )}
          <ClearTextKey composer={composer} />
        </div>
        <div className="composer-row">
          <ToolsScroller tipSlot={tips}>
            {!keysInLead && attachKeys}
            {tools}
          </ToolsScroller>
          <ComposerMicKey />
          {keys}
          <SendKey onHold={sending.holdTip.never} openNewChat={sending.openNewChat} />
        </div>
        {statusLine && <div className="composer-status">{statusLine}</div>}
      </ComposerFrame>
      <SpeechPauseKey />
      <ReplaySlot composer={frame} onSlot={onReplaySlot} />
      <VoiceSlot name="handOff" />
      {attachments.status && <Note failed={attachments.status.failed}>{attachments.status.text}</Note>}
      {slashFor && <ShellHint />}
      <SendHint />
    </>
  );
}
