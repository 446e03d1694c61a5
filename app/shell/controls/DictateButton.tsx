import { useState } from 'react';
import { listenOnce, listenQuiet } from '~/core/native/speech/listen';
import { useTranslate } from '~/i18n/runtime';
import { MicIcon } from './MicIcon';
import './send.css';
import { useCanListen } from './useCanListen';

interface DictateButtonProps {
  onHeard: (words: string) => void;
  /** What the system's own dialog asks, where only that one can listen. */
  prompt: string;
  /** The words are a sentence: the marks at their end stay. */
  keepMarks?: boolean;
  /** Drawn as a key of a composer, not as one inside a field. */
  asKey?: boolean;
}

async function dictate(prompt: string): Promise<string> {
  const { text, error } = await listenQuiet();
  return (error ? await listenOnce(prompt) : text).trim();
}

/** Fills a field from one dictation. Shows only where the device can listen. */
export function DictateButton({ onHeard, prompt, keepMarks = false, asKey = false }: DictateButtonProps) {
  const t = useTranslate();
  const available = useCanListen();
  const [listening, setListening] = useState(false);
  if (!available) return null;

  const listen = async () => {
    setListening(true);
    const heard = await dictate(prompt).catch(() => '');
    setListening(false);
    const words = keepMarks ? heard : heard.replace(/[.!?]+$/, '');
    if (words) onHeard(words);
  };
  const [look, whileListening] = asKey ? ['mic', 'listening'] : ['icon search-mic', 'on'];
  return (
    <button
      type="button"
      className={listening ? `${look} ${whileListening}` : look}
      data-testid="search-mic"
      aria-label={t('composer.dictate')}
      title={t('composer.dictate')}
      aria-pressed={listening}
      onPointerDown={(event) => event.preventDefault()}
      onClick={listening ? undefined : listen}
    >
      <MicIcon />
    </button>
  );
}
