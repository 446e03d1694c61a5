import { useEffect } from 'react';
import { statuses } from '~/composer/attach/attachTarget';
import { useThreadRuntime } from '~/conversation/context/threadRuntime';
import type { Sending } from '~/conversation/context/useSending';
import { isOwnSendItem, type TimelineItem } from '~/conversation/timeline/timeline';
import { isSpeechBusy, isSpeechHere } from '~/conversation/voice/reading/speechFacts';
import { messageText } from '~/core/model/messages';
import type { Approval } from '~/core/model/messageTypes';
import { boxOf } from '~/core/sessions/drafts/box';
import { useKnownSession } from '~/core/sessions/rows/knownSessions';
import { type ReadableStore, useStore } from '~/lib/store';
import type { VoiceChips } from '~/speech/dictation/deps';
import { usePhoneMicBorrow } from '~/speech/dictation/mic/phoneMic';
import { useDictation } from '~/speech/dictation/useDictation';
import { storedDraft } from '~/speech/handsFree/MessageBox';
import { useHandsFree } from '~/speech/handsFree/useHandsFree';
import { useTalkDock } from '~/speech/player/playerSlots';
import { speech } from '~/speech/store/speech';
import { useVoiceCheckOn } from '~/speech/tidy/tidyOffer';
import { followSends } from './followSends';

/** What a thread's page tells the voice features of its view. */
export interface ThreadVoice {
  /** What the agent waits for: an answer, or a permission. */
  asks?: Approval | null;
  /** The thread's replies are not read aloud. */
  quiet?: boolean;
  /** Silences the reply being read. Rejects when that failed. */
  onInterrupt?: () => Promise<unknown>;
  /** Hands-free was turned on or off. */
  onVoiceMode?: (on: boolean) => void;
  /** The user asked to follow the reading again. */
  onResync?: () => void;
}

export interface VoiceInputProps {
  thread?: ThreadVoice;
  timeline: ReadableStore<TimelineItem[]>;
  sending: Pick<Sending, 'sendChip' | 'tidy'>;
  chips: VoiceChips;
  /** The agent reports what it is working on. */
  working: boolean;
  /** The view has the player, and so shows the tune that plays with a reply. */
  hasPlayer: boolean;
}

const echoedReplies = 3;

const newestReplies = (items: TimelineItem[]) =>
  items
    .flatMap((item) => (item.kind === 'message' && item.message.role === 'assistant' ? [item.message] : []))
    .slice(-echoedReplies)
    .reverse()
    .map(messageText);

/** Empty while it is on its way, or unknown. */
function lastOwnMessageId(items: TimelineItem[]): string {
  const own = items.findLast((item) => item.kind === 'message' && isOwnSendItem(item));
  if (own?.kind === 'message') return own.message.id;
  return items.length && !items.some(isOwnSendItem) ? 'none' : '';
}

export type VoiceMachines = ReturnType<typeof useVoiceMachines>;

/** Runs a view's dictation, its hands-free loop, and its requests for the phone's microphone. */
export function useVoiceMachines({ thread = {}, timeline, sending, chips, working }: VoiceInputProps) {
  const { composer, options, isRunning, send } = useThreadRuntime();
  const { session, settings: tidy } = sending.tidy;
  const speechHere = useStore(speech.state, ({ now }) => isSpeechHere(now, session));
  const speechBusy = useStore(speech.state, ({ now }) => isSpeechBusy(now, session));
  const speechThinking = useStore(speech.state, ({ now }) => speechHere && Boolean(now?.thinking));
  // Just after a launch nothing is known of the speech yet, and a doubt is read aloud all the same.
  const isSilent = useStore(speech.state, ({ now }) => Boolean(thread.quiet || now?.muted));
  const isSpeechUnknown = useStore(speech.state, ({ now }) => !now);
  const checkWords = useVoiceCheckOn();
  const { asks } = thread;
  const replies = () => newestReplies(timeline.get());
  const { draftKey } = composer;
  const isFileLost = useStore(statuses, (all) => all[draftKey]?.failed === true);
  const shared = { session, asks, chips, tidy, checkWords, replies, isFileLost };

  const { placeholder: prompt, start, carry } = options;
  const draft = storedDraft(draftKey);
  const dictation = useDictation(composer.text, {
    ...shared,
    send,
    prompt,
    start,
    carry,
    speechOff: isSilent,
    boxId: boxOf(draftKey).id,
    keepWords: draft.continue,
    makeRoom: draft.makeRoom,
    takeUpUnsent: draft.takeUpUnsent,
    layAside: draft.layAside,
    noteUnsent: draft.noteUnsent,
    unsent: () => boxOf(draftKey).message().unsent,
  });
  const handsFree = useHandsFree({
    ...shared,
    title: useKnownSession(session ?? '')?.title,
    dictation: dictation.controller,
    draft,
    isRunning,
    working,
    speechBusy,
    speechHere,
    speechThinking,
    speechOff: isSilent || isSpeechUnknown,
    onInterrupt: thread.onInterrupt,
    onChange: thread.onVoiceMode,
  });
  const phoneMic = usePhoneMicBorrow(session, useStore(timeline, lastOwnMessageId));
  const { controller } = dictation;
  const { loop } = handsFree;
  useEffect(() => {
    const fail = (why: 'notSent' | 'maybeSent', isAnswer?: boolean) =>
      loop.state.get().on ? loop.sendFailed(why) : controller.sendFailed(`thread.${why}`, isAnswer);
    const tell = {
      accepted: loop.sent,
      failed: (isAnswer?: boolean) => fail('notSent', isAnswer),
      unknown: () => fail('maybeSent'),
      givenUp: loop.sendGivenUp,
    };
    return followSends(draftKey, (outcome, isAnswer) => {
      // Hands-free asks for the answer again.
      if (!isAnswer || !loop.state.get().on) tell[outcome](isAnswer);
    });
  }, [draftKey, loop, controller]);

  // A docked thread hides the page's own composer, and needs the microphone for itself.
  const isActive = useTalkDock() === null || Boolean(options.docked);
  useEffect(() => {
    if (isActive) return;
    loop.close();
    controller.close();
  }, [isActive, loop, controller]);

  const isDictating = dictation.listening || dictation.sendIn > 0;
  return {
    dictation,
    handsFree,
    phoneMic,
    speechBusy,
    /** This view is the one that the user talks to. */
    isActive,
    isDictating,
    /** One of the two listens or counts down. */
    micOpen: isDictating || handsFree.phase === 'listening' || handsFree.phase === 'countdown',
    sendIn: dictation.sendIn || handsFree.sendIn,
    holdCountdown: handsFree.on ? loop.hold : dictation.controller.hold,
  };
}
