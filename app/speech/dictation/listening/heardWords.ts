import type { QuietListenResult } from '~/core/native/speech/listen';
import type { DictationParts } from '~/speech/dictation/controller/DictationController';
import { type ListenLogLine, listenStats } from '~/speech/dictation/hearing/listenLog';
import { parseVoiceCommand } from '~/speech/dictation/spokenEditing';

/** The quiet that closes continuous listening. */
export const dictationSilenceMs = 30_000;

/** Whether a listen went wrong, as opposed to being ended by the user. */
export const hasFailed = ({ error }: QuietListenResult) => Boolean(error) && error !== 'cancelled';

/** Whether the user spoke, and the server could not write it down. */
export const lostWords = ({ error }: QuietListenResult) => error === 'transcribe' || error === 'no-stt';

const isPositive = (figure: unknown) => typeof figure === 'number' && figure > 0;

/** Logs how a listen ended, and counts it towards the hint about a faint microphone. */
export function reportHearing(
  { deps, options }: DictationParts,
  result: QuietListenResult,
  { text, rescued, hadWords = Boolean(text) }: { text?: string; rescued?: boolean; hadWords?: boolean },
): void {
  const { error, confidence, stats } = result;
  let outcome: ListenLogLine['outcome'] = hasFailed(result) ? 'error' : 'empty';
  if (text) outcome = rescued ? 'rescued' : 'taken';
  deps.log({ at: 'dictation', outcome, text, error, confidence, session: options().session, ...listenStats(stats) });
  if (error === 'cancelled') return;
  if (lostWords(result)) deps.noteHearing('notWritten');
  else if (hadWords) deps.noteHearing('words');
  else deps.noteHearing(isPositive(stats?.speechMs) || isPositive(stats?.stretches) ? 'heardNoWords' : 'nothing');
}

/** Obeys words as a command, or adds them to the box. "ok" means that listening goes on. */
export function applyHeardWords({ deps, text, send }: DictationParts, words: string): 'ok' | 'sent' | 'end' {
  if (deps.runSongCommand(words)) return 'end';
  const command = parseVoiceCommand(words);
  if (command.kind === 'stop') return 'end';
  if (command.kind === 'send') {
    if (text.isBlank) return 'ok';
    send();
    return 'sent';
  }
  if (command.kind === 'text' && !command.text) return 'ok';
  // The user has taken over with the keyboard.
  if (text.isEdited) return 'end';

  if (command.kind === 'clear') text.clear();
  if (command.kind === 'undo') text.undo();
  if (command.kind === 'delete') text.deletePhrase(command.phrase);
  if (command.kind !== 'text') return 'ok';
  text.add(command.text);
  if (!command.send) return 'ok';
  send();
  return 'sent';
}
