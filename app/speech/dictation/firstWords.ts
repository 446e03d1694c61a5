import type { Language } from '~/i18n/languages';
import type { DictatedText } from './DictatedText';
import { type MessageStage, parseVoiceCommand, spokenEdit } from './spokenEditing';

/** What somebody who doesn't look knows of words that were not sent, as the microphone opens for them. */
export type KnownUnsent =
  /** Their press has stopped a countdown. */
  | 'stopped'
  /** A message has failed, and they have heard only the app since. */
  | 'failed'
  /** The app has last told them something else about this thread, such as "That needs a tap." */
  | 'waiting'
  /** They are in a new chat, and have last heard that something of a thread was not sent. */
  | 'elsewhere'
  | 'nothing';

/** How commands are understood then. */
export const stages: Record<KnownUnsent, MessageStage> = {
  stopped: 'held',
  failed: 'unsent',
  waiting: 'unsent',
  elsewhere: 'unsent',
  nothing: 'begun',
};

/**
 * What the first words of somebody who doesn't look are for: the words in the box, the message that has failed, one that waits
 * elsewhere, or a new one. An agent may have asked whether to delete everything.
 */
export function firstWordsAreFor(
  words: string,
  known: KnownUnsent,
  { spoken, hasTyped }: Pick<DictatedText, 'spoken' | 'hasTyped'>,
  language: Language,
): 'box' | 'failed' | 'elsewhere' | 'new' {
  if (known === 'stopped') return 'box';
  // "Okay, send it" may answer the agent.
  const stage = known === 'nothing' ? 'blank' : stages[known];
  const isCommand = parseVoiceCommand(words, language, stage).kind !== 'text';
  const edit = spokenEdit(words)?.kind;
  const isAboutUnsent = known === 'nothing' ? isCommand && !edit : isCommand || edit === 'clear' || edit === 'undo';
  if (!isAboutUnsent) return 'new';
  if (known === 'elsewhere') return 'elsewhere';
  if (spoken.length && (known !== 'nothing' || !hasTyped)) return 'box';
  return known === 'failed' ? 'failed' : 'new';
}
