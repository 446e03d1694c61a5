import { useState } from 'react';
import { listenOnce, listenQuiet } from '~/core/native/speech/listen';
import { MicKey } from './MicKey';
import '~/shell/controls/send.css';

interface DictateButtonProps {
  onHeard: (words: string) => void;
  /** The prompt of the system's speech dialog, where that is the only recogniser. */
  prompt: string;
  /** Keeps trailing punctuation. */
  keepMarks?: boolean;
  /** Styled as a composer key rather than as a key inside a field. */
  asKey?: boolean;
}

async function dictate(prompt: string): Promise<string> {
  const { text, error } = await listenQuiet();
  return (error ? await listenOnce(prompt) : text).trim();
}

/** Fills a field from one dictation. Shows only where the device can listen. */
export function DictateButton({ onHeard, prompt, keepMarks = false, asKey = false }: DictateButtonProps) {
  const [listening, setListening] = useState(false);

  const listen = async () => {
    setListening(true);
    const heard = await dictate(prompt).catch(() => '');
    setListening(false);
    const words = keepMarks ? heard : heard.replace(/[.!?]+$/, '');
    if (words) onHeard(words);
  };
  const [look, whileListening] = asKey ? ['mic', 'listening'] : ['icon search-mic', 'on'];
  return (
    <MicKey
      className={listening ? `${look} ${whileListening}` : look}
      testId="search-mic"
      listening={listening}
      onClick={listening ? undefined : listen}
    />
  );
}
