/** Whether the open conversation follows the text being read aloud. */
interface FollowFlags {
  /** It scrolls along with the spoken text. */
  following: boolean;
  /** The user has scrolled away from the spoken text. */
  detached: boolean;
}

let flags: FollowFlags = { following: false, detached: false };

export const followFlags = () => flags;

/** Set by the open conversation, which resets both flags when it closes. */
export const setFollowState = ({ following, detached }: FollowFlags) => {
  flags = { following, detached };
};

/** The period from sending a voice message until its reply has been read. */
interface VoiceWindow {
  /** When it was sent, in ms. */
  at: number;
  /** The reading has begun. */
  began: boolean;
  done: boolean;
}

const longestMs = 180_000;

let sentAt = 0;

/** Remembers that the user has just sent something by voice. */
export const noteVoiceSent = () => {
  sentAt = Date.now();
};

/** When the user last sent something by voice, in ms; 0 for never. */
export const lastVoiceSentAt = () => sentAt;

export const noVoiceWindow: VoiceWindow = { at: 0, began: false, done: true };

/** Advances the window to `now`. */
export function nextVoiceWindow(window: VoiceWindow, sentAt: number, speaking: boolean, now: number): VoiceWindow {
  const { at, began, done } = sentAt && sentAt !== window.at ? { at: sentAt, began: false, done: false } : window;
  return { at, began: began || speaking, done: done || (began && !speaking) || now - at >= longestMs };
}
