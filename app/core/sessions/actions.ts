import { archiveSession, exitAndArchiveSession, exitSession, sealSession } from './changes/endSession';
import { muteSession, quietSession, remindSession, setSpeechLevel } from './changes/holdSession';
import { markSession, markSessionRead, trackIssue } from './changes/markSession';
import { cancelMove, moveSession } from './changes/moveSession';
import { tagSession } from './changes/tagSession';

/** Every action in a thread's menus. Each returns an `ActionResult` and never rejects. */
export const sessionActions = {
  exit: exitSession,
  archive: archiveSession,
  exitAndArchive: exitAndArchiveSession,
  seal: sealSession,
  move: moveSession,
  cancelMove,
  speech: setSpeechLevel,
  quiet: quietSession,
  mute: muteSession,
  remind: remindSession,
  issue: trackIssue,
  tags: tagSession,
  mark: markSession,
  markRead: markSessionRead,
};
