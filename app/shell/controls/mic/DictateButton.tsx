import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { claimMic } from '~/core/device/oneMic';
import { canListen } from '~/core/native/speech/canListen';
import { cancelQuietListen, listenOnce, listenQuiet, stopQuietListen } from '~/core/native/speech/listen';
import { useLoad } from '~/lib/async/useLoad';
import { withoutSentenceEnd } from '~/lib/text';
import { MicKey } from './MicKey';
import { useMicRefusal } from './useMicRefusal';
import '~/shell/controls/send.css';

interface DictateButtonProps {
  onHeard: (words: string) => void;
  /** Gets what closes the microphone once that opens, and nothing once the words are there. */
  onListening?: (close?: () => void) => void;
  /** The prompt of the system's speech dialog, where that is the only recogniser. */
  prompt: string;
  /** The words are added to a text, and so keep their trailing punctuation. Otherwise they are all that the field holds. */
  keepMarks?: boolean;
  /** Styled as a composer key rather than as a key inside a field. */
  asKey?: boolean;
  waits?: boolean;
  testId?: string;
}

/** Fills the text box beside it from one dictation. Shows only where the device can listen. */
export function DictateButton(props: DictateButtonProps) {
  const { onHeard, onListening, prompt, keepMarks = false, asKey = false, waits, testId = 'search-mic' } = props;
  const [listening, setListening] = useState(false);
  const refusal = useMicRefusal();
  const key = useRef<HTMLButtonElement>(null);
  const { data: can } = useLoad('can listen', canListen);
  /** How the microphone was closed; undefined while nobody has closed it. */
  const closed = useRef<'stop' | 'cancel' | undefined>('stop');

  const close = (how: 'stop' | 'cancel') => {
    if (closed.current) return;
    closed.current = how;
    if (how === 'stop') stopQuietListen();
    else cancelQuietListen();
  };
  const stop = () => close('stop');

  const listen = async () => {
    claimMic(stop);
    closed.current = undefined;
    setListening(true);
    onListening?.(stop);
    const { text, error } = await listenQuiet();
    // The phone's own dialog may listen even where this app may not.
    const heard = (error && !closed.current ? await listenOnce(prompt).catch(() => '') : text).trim();
    const isDropped = closed.current === 'cancel';
    closed.current = 'stop';
    setListening(false);
    const words = keepMarks ? heard : withoutSentenceEnd(heard);
    refusal.noteError(words ? undefined : error);
    if (words && !isDropped) onHeard(words);
    onListening?.();
  };

  const leave = useEffectEvent(() => close(keepMarks ? 'stop' : 'cancel'));
  useEffect(() => () => leave(), []);
  // Whoever types into the box instead of speaking wants those words in it.
  useEffect(() => {
    if (!listening || keepMarks) return;
    const drop = () => {
      leave();
      closed.current = 'cancel';
    };
    const field = key.current?.parentElement;
    field?.addEventListener('input', drop, true);
    return () => field?.removeEventListener('input', drop, true);
  }, [listening, keepMarks]);

  const [look, whileListening] = asKey ? ['mic', 'listening'] : ['icon search-mic', 'on'];
  return (
    <>
      {can && (
        <MicKey
          ref={key}
          className={listening ? `${look} ${whileListening}` : look}
          testId={testId}
          listening={listening}
          waits={waits}
          onClick={listening ? stop : listen}
        />
      )}
      {refusal.line}
    </>
  );
}
