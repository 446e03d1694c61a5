import { useLayoutEffect } from 'react';
import { createPortal } from 'react-dom';
import { useBoxFocus } from '~/composer/box/boxFocus';
import { useShownText } from '~/composer/composerText';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import { FloatingMic } from '~/conversation/voice/keys/FloatingMic';
import { HandOffRow } from '~/conversation/voice/lines/HandOffRow';
import { HandsFreeBubble } from '~/conversation/voice/lines/HandsFreeBubble';
import { VoiceCheckCard } from '~/conversation/voice/lines/VoiceCheckCard';
import { CountdownLine, PhoneMicBar } from '~/conversation/voice/lines/voiceLines';
import { useNativeCaption } from '~/conversation/voice/phone/useNativeCaption';
import { useNativeChoices } from '~/conversation/voice/phone/useNativeChoices';
import { lazyPart } from '~/lib/async/lazyPart';
import { useRootClass } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import { useBarsHidden } from '~/shell/bars/bars';
import { useSong } from '~/speech/song/useSong';
import { dictationFace, handsFreeFace, phoneMicFace } from './micKeyFace';
import { useHandsFreeTip } from './useHandsFreeTip';
import { useMicPresses } from './useMicPresses';
import { useVoiceMachines, type VoiceInputProps, type VoiceMachines } from './useVoiceMachines';

const LazyTuneRow = lazyPart(async () => (await import('~/conversation/voice/lines/TuneRow')).TuneRow);

function faceOf({ dictation, handsFree, phoneMic }: VoiceMachines) {
  if (phoneMic.borrow) return phoneMicFace(phoneMic);
  return handsFree.on ? handsFreeFace(handsFree) : dictationFace(dictation.listening);
}

/** What the box holds, while a question or a permission hides it. */
function HiddenWords() {
  const words = useShownText(useThreadRuntime().composer.text);
  return words.trim() && <p className="voice-line hidden-words">{words}</p>;
}

/** Everything by which the user talks to a thread: it drives the mic key, and shows the lines and cards around it. */
export function VoiceInput(props: VoiceInputProps) {
  const { thread, sending, chips, hasPlayer } = props;
  const question = thread?.question;
  const { voice, options, asking } = useThreadRuntime();
  const machines = useVoiceMachines(props);
  const { dictation, handsFree, phoneMic, speechBusy, isActive, holdCountdown } = machines;
  const { tap, toggleHandsFree, note } = useMicPresses(machines, question);
  const tip = useHandsFreeTip(handsFree.on);
  const song = useSong();
  useNativeChoices({ question, chips, paused: speechBusy || !isActive, send: sending.sendChip });
  useNativeCaption(machines);
  useRootClass('hands-free-on', handsFree.on && !options.docked);
  // The box shows all of what will be sent, also while that is being asked about.
  useRootClass('mic-open', (machines.micOpen || dictation.check !== null) && !options.docked);

  const barsHidden = useBarsHidden() && !options.docked;
  const isWriting = useBoxFocus();
  // The composer, and the mic key in it, comes back for a dictation, but not while a question or a permission is open.
  const isInComposer = machines.isDictating && !asking;
  const floating = (dictation.can || phoneMic.borrow) && barsHidden && !isWriting && !isInComposer;
  const busy = machines.isDictating || dictation.check !== null || handsFree.on;
  const face = faceOf(machines);
  useLayoutEffect(() => {
    voice.controls.set({ face, floating, busy, tap, toggleHandsFree, holdCountdown });
  }, [voice, face, floating, busy, tap, toggleHandsFree, holdCountdown]);
  useLayoutEffect(() => () => voice.controls.set(null), [voice]);

  const questionSlot = useStore(voice.slots.question);
  const bubbleSlot = useStore(voice.slots.bubble);
  const handOffSlot = useStore(voice.slots.handOff);
  const bubble = <HandsFreeBubble state={handsFree} note={note} tip={tip} />;
  return (
    <>
      <PhoneMicBar phoneMic={phoneMic} />
      {hasPlayer && song?.tune && <LazyTuneRow song={song} />}
      {asking && floating && machines.isDictating && <HiddenWords />}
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
