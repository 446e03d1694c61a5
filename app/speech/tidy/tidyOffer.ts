import type { TidyRequest } from '~/core/api/speech/voiceInput';
import { looksMessy } from './looksMessy';

/** What a conversation tells the voice input about tidying. */
export interface TidySettings {
  on: boolean;
  /** The other person's name; absent in a chat with an agent. */
  person?: string;
  /** The last lines of the chat. */
  chat(): string;
  /** The register last used in this chat. */
  intent?: string;
}

/** Whether a tidied version of some words is worth offering. Never for a message to an agent. */
export const tidyOfferApplies = (tidy: TidySettings | undefined, words: string): tidy is TidySettings =>
  Boolean(tidy?.on && tidy.person) && looksMessy(words);

/** The request that tidies words for a chat. With a register it rewrites them even when they are clean. */
export const tidyRequest = (tidy: TidySettings, text: string, session?: string, say?: string): TidyRequest => ({
  text,
  session,
  recipient: tidy.person,
  context: tidy.chat(),
  say,
  ...(tidy.intent && { force: true, intent: tidy.intent }),
});
