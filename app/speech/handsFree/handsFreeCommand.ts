import { cancelPattern, normalizeCommand, stopPattern } from '~/speech/dictation/spokenEditing';

const leavePattern = /^(?:exit|goodbye|bye|end hands[- ]?free|hands[- ]?free off)$/;

/** The command that a whole phrase is: "stop" ends the loop, "cancel" drops the message. */
export function handsFreeCommand(heard: string): 'stop' | 'cancel' | null {
  const said = normalizeCommand(heard);
  if (stopPattern.test(said) || leavePattern.test(said)) return 'stop';
  return cancelPattern.test(said) ? 'cancel' : null;
}
