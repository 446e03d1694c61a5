import { useState } from 'react';
import type { ReplySuggestion } from '~/core/thread/state';
import { noteVoiceSent } from '~/shell/start/screen/voiceContext';
import type { VoiceChips } from '~/speech/dictation/deps';

/** A suggestion that was just sent, and can be taken back for a moment. */
export interface ChipUndo {
  text: string;
  /** "agent" for a suggestion that the agent itself made. */
  from?: string;
  at: number;
}

const none: ReplySuggestion[] = [];

/** The agent that offers a suggestion, unless a model made it up. */
export const offeringAgent = ({ source, agent }: ReplySuggestion) => (source === 'agent' && agent) || undefined;

export const chipOrigin = (reply: ReplySuggestion) => offeringAgent(reply) && 'agent';

/** Identifies a set of suggested replies. */
const suggestionSet = (suggestions: ReplySuggestion[]) => suggestions.map(({ text }) => text).join('\n');

const newUndo = (text: string, from?: string): ChipUndo => ({ text, from, at: performance.now() });

interface SuggestionsInput {
  suggestions?: ReplySuggestion[];
  /** A question is open, which comes before any suggestion. */
  asking: boolean;
  /** Resolves to false when nothing was sent. */
  post: (text: string, from?: string) => Promise<boolean>;
  /** Puts a text into the composer. */
  fill: (text: string) => void;
}

export type Suggestions = ReturnType<typeof useSuggestions>;

/** Which suggested replies are on offer, and sending one. A set is offered only until one of it is sent. */
export function useSuggestions({ suggestions = none, asking, post, fill }: SuggestionsInput) {
  const [usedSet, setUsedSet] = useState('');
  const [undo, setUndo] = useState<ChipUndo | null>(null);
  const [alternatives, setAlternatives] = useState<{ base: string; list: ReplySuggestion[] }>();
  const set = suggestionSet(suggestions);
  if (!set && usedSet) setUsedSet('');

  const isOffered = set !== usedSet && !undo && !asking;
  const showsAlternatives = isOffered && alternatives?.base === set;
  const current = showsAlternatives ? alternatives.list : suggestions;
  const shown = isOffered ? current : none;

  const endUndo = (ended: ChipUndo) => setUndo((now) => (now === ended ? null : now));
  const send = async (text: string, from?: string) => {
    const chip = newUndo(text, from);
    setUsedSet(set);
    setUndo(chip);
    const sent = await post(text, from).catch(() => fill(text));
    if (!sent) endUndo(chip);
  };

  const voice: VoiceChips = {
    offered: () => shown.map(({ text }) => text),
    send(label) {
      const reply = shown.find(({ text }) => text === label);
      if (!reply) return;
      noteVoiceSent();
      void send(reply.text, chipOrigin(reply));
    },
  };
  return {
    set,
    shown,
    send,
    undo,
    endUndo,
    showsAlternatives,
    showAlternatives: (texts: string[]) =>
      setAlternatives({ base: set, list: texts.map((text) => ({ text, source: 'model' })) }),
    dropAlternatives: () => setAlternatives(undefined),
    /** For dictation, hands-free and the phone's choice list. */
    voice,
  };
}
