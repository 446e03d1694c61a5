import type { TextKey } from '~/i18n/runtime';

export type HandsFreePhase =
  'off' | 'listening' | 'checking' | 'confirming' | 'countdown' | 'waiting' | 'speaking' | 'idle';

export type HandsFreeNotice =
  | 'echo'
  /** The end of the words may be missing. */
  | 'cut'
  | 'quiet'
  | 'unclear'
  | 'cancelled'
  | 'sayAgain'
  | 'endedStop'
  | 'endedTap'
  | 'endedUnclear'
  | 'interruptFailed'
  /** A permission needs a tap. */
  | 'permission'
  /** The server could not write down what was said. */
  | 'notWritten'
  /** The question was answered elsewhere while the user spoke. */
  | 'answeredElsewhere'
  /** The agent's turn has ended without a word. */
  | 'noAnswer'
  /** The message could not be sent. */
  | 'notSent';

const otherTexts: Partial<Record<HandsFreeNotice, TextKey>> = {
  cut: 'composer.wordsCut',
  answeredElsewhere: 'thread.answeredElsewhere',
  noAnswer: 'thread.noAnswer',
  notSent: 'thread.notSent',
  notWritten: 'composer.dictateFailed',
};

export const noticeKey = (notice: HandsFreeNotice): TextKey =>
  otherTexts[notice] ?? (`composer.handsFree.${notice}` as TextKey);

/** What somebody who doesn't look at the screen has to hear. */
export const isSaid = (notice: HandsFreeNotice | '') =>
  ['permission', 'notWritten', 'noAnswer', 'notSent', 'interruptFailed'].includes(notice);

/** What a view shows of the hands-free loop. */
export interface HandsFreeState {
  on: boolean;
  phase: HandsFreePhase;
  /** The microphone is open and ready. */
  micListening: boolean;
  /** It is closed, and the words are being written down. */
  isWriting: boolean;
  /** Seconds left of the countdown; 0 when none runs. */
  sendIn: number;
  notice: HandsFreeNotice | '';
  /** The loop is on and a question is open. */
  asking: boolean;
  /** The loop is on, no question is open, and quick replies are offered. */
  chipsUp: boolean;
  /** The options or the quick reply that the countdown will pick, as "2: Blue". */
  picking: string;
  /** The words answer the open question, and so show there. */
  isAnswer: boolean;
  /** The words wait in the box until the user sends them. */
  held: boolean;
  /** The words being checked. */
  heard: string;
  /** What the voice check thinks was meant, while the user is asked about it. */
  gist: string;
  /** The tidied text, while it is offered. */
  tidy: string;
  /** The listener's error that ended the loop. */
  error: string;
}

/** The fields that belong to one step, as the next one finds them. */
export const betweenSteps = {
  micListening: false,
  isWriting: false,
  sendIn: 0,
  picking: '',
  isAnswer: false,
  held: false,
  heard: '',
  gist: '',
  tidy: '',
};

export const handsFreeOff: HandsFreeState = {
  ...betweenSteps,
  on: false,
  phase: 'off',
  notice: '',
  asking: false,
  chipsUp: false,
  error: '',
};

/** Whether the loop waits for a reply or lets it be read. */
export const awaitsReply = (phase: HandsFreePhase) => phase === 'waiting' || phase === 'speaking';

/** Whether the loop is taking the user's words. */
export const takesWords = (phase: HandsFreePhase) =>
  phase === 'listening' || phase === 'checking' || phase === 'confirming' || phase === 'countdown';
