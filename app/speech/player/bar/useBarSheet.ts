import { useState } from 'react';
import { useSpeechActions } from '~/speech/store/useSpeech';

/** Whether the bar's full controls are open. They close by themselves when there is no reply to control. */
export function useBarSheet(hasReply: boolean) {
  const { resetTurns } = useSpeechActions();
  const [wanted, setWanted] = useState(false);
  if (wanted && !hasReply) setWanted(false);
  const isOpen = wanted && hasReply;
  const close = () => setWanted(false);
  const open = () => {
    resetTurns();
    setWanted(true);
  };
  return { isOpen, open, close, toggle: isOpen ? close : open };
}

export type BarSheet = ReturnType<typeof useBarSheet>;
