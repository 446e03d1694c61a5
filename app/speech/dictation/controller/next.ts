/** What becomes of the words in the box. While the microphone is open, it goes on listening beside the first three. */
export type DictationNext =
  /** They wait for the user. */
  | { to: 'rest' }
  /** They can be handed to another chat for this long. */
  | { to: 'offer'; ms: number }
  /** They send themselves, unless a check in the background finds a doubt. */
  | { to: 'count'; confidence?: number; isChecked?: boolean }
  /** They are checked before any countdown, for a user who may not be looking: a doubt is read aloud. */
  | { to: 'confirm'; words: string; confidence?: number; attempt?: number }
  /** The server doubts that they were heard right. */
  | { to: 'doubt'; words: string; gist: string }
  /** A tidied version is offered. */
  | { to: 'tidy'; words: string; tidy: string; isSpoken: boolean }
  /** The user has accepted them as they were heard. */
  | { to: 'accept'; words: string }
  /** The user says them again. */
  | { to: 'again' }
  | { to: 'send'; words?: string };
