/** How an open conversation stands to what is being read aloud. */
interface FollowFlags {
  /** It scrolls along with the spoken text. */
  following: boolean;
  /** The user has scrolled away from the spoken text. */
  detached: boolean;
}

let flags: FollowFlags = { following: false, detached: false };

export const followFlags = () => flags;

/** Told by the conversation while it is open. When it closes, it takes both back. */
export const setFollowState = ({ following, detached }: FollowFlags) => {
  flags = { following, detached };
};
