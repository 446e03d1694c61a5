import { Play, Square } from 'lucide-react';
import { useEffect } from 'react';
import { playingClip, stopClip, toggleClip, usePlayingClip } from '~/core/files/clips';
import { baseName } from '~/core/thread/sharedFiles';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';

/** Plays an audio clip of a question. The clip stops when its card goes. */
function ClipPlayKey({ path }: { path: string }) {
  const t = useTranslate();
  const plays = usePlayingClip() === path;
  useEffect(
    () => () => {
      if (playingClip() === path) stopClip();
    },
    [path],
  );
  const name = baseName(path);
  const word = t(plays ? 'thread.stopClip' : 'thread.playClip');
  const Icon = plays ? Square : Play;
  return (
    <Key
      className="clip-play"
      on={plays}
      data-testid="clip-play"
      aria-label={`${word} ${name}`}
      title={name}
      onClick={() => toggleClip(path)}
    >
      <Icon size="1em" fill="currentcolor" aria-hidden="true" />
      {word}
    </Key>
  );
}

/** The audio clips of a question or of one of its options. */
export const ClipPlayKeys = ({ clips }: { clips: string[] }) =>
  clips.length > 0 && (
    <div className="clip-keys">
      {clips.map((path) => (
        <ClipPlayKey key={path} path={path} />
      ))}
    </div>
  );
