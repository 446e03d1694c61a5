import type { TextKey } from '~/i18n/runtime';
import { failureMs } from '~/lib/dom/visibility';

export type HandsFreePhase =
  'off' | 'listening' | 'checking' | 'confirming' | 'countdown' | 'waiting' | 'speaking' | 'idle';

/** How long the user can read what needs nothing of them. */
const passingMs = 5_000;
/** How long the user can read why the loop has ended by itself. */
export const troubleMs = 9_000;

interface Notice {
  text: TextKey;
  /** Somebody who doesn't look at the screen has to hear it. */
  isSaid?: true;
  /** What they hear in place of a long text: the microphone is open, and they may go on speaking. */
  shortText?: TextKey;
  /** How long it shows; without it, until the next one. */
  shownMs?: number;
}

const allNotices = {
  echo: { text: 'composer.handsFree.echo', shownMs: passingMs },
  /** The end of the words may be missing. */
  cut: { text: 'composer.wordsCut', shortText: 'thread.notSent', isSaid: true, shownMs: failureMs },
  quiet: { text: 'composer.handsFree.quiet', shownMs: passingMs },
  unclear: { text: 'composer.handsFree.unclear' },
  cancelled: { text: 'composer.handsFree.cancelled' },
  sayAgain: { text: 'composer.handsFree.sayAgain' },
  endedStop: { text: 'composer.handsFree.endedStop', shownMs: passingMs },
  endedTap: { text: 'composer.handsFree.endedTap', shownMs: passingMs },
  endedUnclear: { text: 'composer.handsFree.endedUnclear', shownMs: passingMs },
  interruptFailed: { text: 'composer.handsFree.interruptFailed', isSaid: true, shownMs: troubleMs },
  /** A permission needs a tap. */
  permission: { text: 'composer.handsFree.permission', isSaid: true, shownMs: failureMs },
  /** The server could not write down what was said. */
  notWritten: { text: 'composer.dictateFailed', isSaid: true, shownMs: failureMs },
  /** Part of what was heard may have been a reply that was read aloud. */
  maybeEcho: { text: 'thread.notSent', isSaid: true, shownMs: failureMs },
  /** The user had turned away when they spoke. */
  away: { text: 'thread.notSent', isSaid: true, shownMs: failureMs },
  /** What was said to a question of the app is no answer, and may not belong to the message either. */
  unsure: { text: 'thread.notSent', isSaid: true, shownMs: failureMs },
  /** A file that was to go with the words could not be attached. */
  fileLost: { text: 'thread.notSent', isSaid: true, shownMs: failureMs },
  /** The question was answered elsewhere before the user's answer was sent. */
  answeredElsewhere: { text: 'thread.answeredElsewhere', isSaid: true, shownMs: failureMs },
  /** The message could not be sent. */
  notSent: { text: 'thread.notSent', isSaid: true },
  /** Nobody knows whether the message has arrived. */
  maybeSent: { text: 'thread.maybeSent', isSaid: true },
} satisfies Record<string, Notice>;

export type HandsFreeNotice = keyof typeof allNotices;

/** Whether a notice says that a message waits for the user, who can send it again or give it up. */
export const isUnsentNotice = (notice: string) => notice === 'notSent' || notice === 'maybeSent';

export const notices: Readonly<Record<HandsFreeNotice, Notice>> = allNotices;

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
