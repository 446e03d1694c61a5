import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { createPortal } from 'react-dom';
import { useBoxFocus } from '~/composer/box/boxFocus';
import { focusComposer } from '~/composer/composerBox';
import { useShownText } from '~/composer/composerText';
import { useThreadRuntime } from '~/conversation/context/threadRuntime';
import { onHandsFreeHold } from '~/conversation/questions/form/otherBox';
import type { Approval } from '~/core/model/messageTypes';
import { isDemoMode } from '~/core/servers/serverBase';
import { holdBox } from '~/core/sessions/drafts/serverDraft';
import { takeListenRequest } from '~/core/speech/listenRequest';
import type { TextKey } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useSettled, useTimedState } from '~/lib/clock';
import { useRootClass } from '~/lib/dom/classNames';
import { followByEar } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';
import { useBarsHidden } from '~/shell/bars/bars';
import { listenForQuestion } from '~/speech/answers/spokenAnswers';
import { currentDictationMode } from '~/speech/dictation/dictationMode';
import { awaitsReply, type HandsFreeState } from '~/speech/handsFree/state';
import { useSong } from '~/speech/song/useSong';
import { FloatingMic } from './FloatingMic';
import { HandOffRow } from './HandOffRow';
import { HandsFreeBubble, useHandsFreeTip } from './HandsFreeBubble';
import { useNativeCaption, useNativeChoices } from './phoneScreen';
import { useVoiceMachines, type VoiceInputProps, type VoiceMachines } from './useVoiceMachines';
import { dictationFace, type MicKeyFace, phoneMicFace } from './voiceKeys';
import { CountdownLine, PhoneMicBar, VoiceCheckCard } from './voiceLines';

const LazyTuneRow = lazyPart(async () => (await import('./TuneRow')).TuneRow);

const noteMs = 3_500;
/** A microphone that takes longer to open is waited for in words: the browser may be asking for it. */
const openingMs = 600;

/** What a tap and a hold on the mic key do. Also acts on a launch's request to listen, and on an early press. */
function useMicPresses(machines: VoiceMachines, question: Approval | undefined) {
  const { dictation, handsFree, phoneMic, isActive } = machines;
  const { voice, options } = useThreadRuntime();
  const { start } = options;
  const { controller, listening, can } = dictation;
  const { loop, on } = handsFree;
  const { borrow, isKnown, ask } = phoneMic;
  const [note, showNote] = useTimedState<TextKey>(noteMs);

  /** The demo writes nothing down, and says so before anybody has spoken. */
  const unlessDemo = (press: () => void) => () => (isDemoMode() ? showNote('welcome.notInDemo') : press());
  const tap = unlessDemo(() => {
    if (borrow) void ask();
    else if (on) loop.tap();
    else if (listening) controller.stop();
    else if (question) {
      if (!listenForQuestion(question.key)) showNote('composer.holdForHandsFree');
    } else if (currentDictationMode() === 'keyboard') {
      focusComposer();
      showNote('composer.useKeyboardMic');
    } else controller.listen();
  });
  const toggleHandsFree = unlessDemo(() => {
    if (!borrow) loop.toggle();
  });

  useEffect(() => (isActive ? onHandsFreeHold(() => voice.press('toggleHandsFree')) : undefined), [voice, isActive]);

  const actOnRequests = useEffectEvent(() => {
    const early = voice.earlyPress.get();
    voice.earlyPress.set(null);
    if (early) ({ tap, toggleHandsFree })[early]();
    if (takeListenRequest(start, 'handsFree')) {
      loop.start();
      if (start?.awaitsReply) loop.sent();
    }
    if (can && !borrow && takeListenRequest(start, 'dictate')) tap();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these can make a request possible
  useEffect(() => {
    if (!isKnown) return;
    // Deferred, since development mode unmounts a new component once, and that would end what was started.
    const timer = setTimeout(actOnRequests);
    return () => clearTimeout(timer);
  }, [can, isKnown, start?.at]);

  return { tap, toggleHandsFree, note };
}

function describe({ phase, micListening, isWriting, held }: HandsFreeState): TextKey {
  if (micListening) return 'composer.handsFree.listening';
  if (isWriting) return 'composer.handsFree.writing';
  if (awaitsReply(phase)) return 'composer.handsFree.waiting';
  if (phase === 'countdown' && !held) return 'composer.handsFree.countdown';
  return phase === 'idle' || held ? 'composer.handsFree.idle' : 'composer.handsFree.opening';
}

function handsFreeFace(state: HandsFreeState): MicKeyFace {
  const label = awaitsReply(state.phase) ? 'composer.handsFreeInterrupt' : 'composer.handsFreeStop';
  const listening = state.micListening;
  return { label, title: label, description: describe(state), listening, handsFree: true, pressed: true };
}

function faceOf({ dictation, handsFree, phoneMic }: VoiceMachines): MicKeyFace {
  if (phoneMic.borrow) return phoneMicFace(phoneMic);
  return handsFree.on ? handsFreeFace(handsFree) : dictationFace(dictation);
}

/** What the box holds, while a question or a permission hides it. */
function HiddenWords() {
  const words = useShownText(useThreadRuntime().composer.text);
  return words.trim() && <p className="voice-line hidden-words">{words}</p>;
}

/** Everything by which the user talks to a thread: it drives the mic key, and shows the lines and cards around it. */
export function VoiceInput(props: VoiceInputProps) {
  const { thread, sending, chips, hasPlayer } = props;
  const question = thread?.asks?.kind === 'question' ? thread.asks : undefined;
  const { voice, options, asking, composer } = useThreadRuntime();
  const machines = useVoiceMachines(props);
  const { dictation, handsFree, phoneMic, speechBusy, isActive, holdCountdown } = machines;
  const { tap, toggleHandsFree, note } = useMicPresses(machines, question);
  const tip = useHandsFreeTip(handsFree.on);
  const song = useSong();
  const asked = useNativeChoices({ question, chips, paused: speechBusy || !isActive, send: sending.sendChip });
  useNativeCaption(machines, asked);
  useRootClass('hands-free-on', handsFree.on && !options.docked);
  // The box shows all of what will be sent, also while that is being asked about.
  useRootClass('mic-open', (machines.micOpen || dictation.check !== null) && !options.docked);

  const barsHidden = useBarsHidden() && !options.docked;
  const isWriting = useBoxFocus();
  // The composer, and the mic key in it, comes back for a dictation, but not while a question or a permission is open.
  const isInComposer = machines.isDictating && !asking;
  const floating = (dictation.can || phoneMic.borrow) && barsHidden && !isWriting && !isInComposer;
  const busy = machines.isDictating || dictation.check !== null || handsFree.on;
  const { draftKey } = composer;
  // Whoever speaks may not look. They hear what comes, and nothing else gets into their message.
  useLayoutEffect(() => {
    if (!busy) return;
    const stops = [followByEar(), holdBox(draftKey)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [busy, draftKey]);
  const face = faceOf(machines);
  useLayoutEffect(() => {
    voice.controls.set({ face, floating, busy, tap, toggleHandsFree, holdCountdown });
  }, [voice, face, floating, busy, tap, toggleHandsFree, holdCountdown]);
  useLayoutEffect(() => () => voice.controls.set(null), [voice]);

  const questionSlot = useStore(voice.slots.question);
  const bubbleSlot = useStore(voice.slots.bubble);
  const handOffSlot = useStore(voice.slots.handOff);
  const isOpeningLong = useSettled(dictation.opening, openingMs) && dictation.opening;
  const opening = isOpeningLong ? 'composer.handsFree.opening' : undefined;
  const bubble = <HandsFreeBubble state={handsFree} note={note ?? opening} tip={tip} floating={floating} />;
  return (
    <>
      <PhoneMicBar phoneMic={phoneMic} />
      {hasPlayer && song?.tune && <LazyTuneRow song={song} />}
      {asking && floating && machines.micOpen && !handsFree.isAnswer && <HiddenWords />}
      <CountdownLine sendIn={machines.sendIn} chip={dictation.sendsChip} closingIn={dictation.closingIn} />
      <VoiceCheckCard dictation={dictation} registers={sending.tidy.registers.intents} />
      {questionSlot && createPortal(bubble, questionSlot)}
      {!questionSlot && bubbleSlot && !barsHidden && createPortal(bubble, bubbleSlot)}
      {handOffSlot && createPortal(<HandOffRow dictation={dictation} />, handOffSlot)}
      {floating && (
        <FloatingMic
          session={sending.tidy.session}
          borrow={phoneMic.borrow}
          asking={question !== undefined}
          inUse={handsFree.on || dictation.listening}
        >
          {!questionSlot && bubble}
        </FloatingMic>
      )}
    </>
  );
}
