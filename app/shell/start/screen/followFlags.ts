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
