import { isAudioClipPath } from '~/core/files/clips';
import { joinSharedFiles, splitSharedFiles } from '~/core/thread/sharedFiles';

/** Takes the sounds out of a text that names its files, so that they can be shown as keys that play them. */
export function liftAudioClips(text: string): { words: string; clips: string[] } {
  const { words, files } = splitSharedFiles(text);
  const clips = files.filter(isAudioClipPath);
  if (!clips.length) return { words: text, clips };
  return {
    words: joinSharedFiles(
      words,
      files.filter((path) => !isAudioClipPath(path)),
    ),
    clips,
  };
}
