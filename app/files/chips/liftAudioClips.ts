import { isAudioClipPath } from '~/core/files/clips';
import { splitSharedFiles } from '~/core/model/sharedFiles';

/** Takes the shared-file lines of audio clips out of a text, to be shown as play keys. Other files' lines stay. */
export function liftAudioClips(text: string): { words: string; clips: string[] } {
  const { words, files } = splitSharedFiles(text, isAudioClipPath);
  return { words, clips: files };
}
