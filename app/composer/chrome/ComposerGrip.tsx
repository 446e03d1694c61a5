import { useRef, useState } from 'react';
import {
  composerHeight,
  composerMaxHeight,
  previewComposerHeight,
  setComposerHeight,
} from '~/composer/box/composerHeight';
import { readLines } from '~/composer/box/measureBox';
import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { Grip } from './Grip';
import { setComposerThin } from './thin';

const LazySizeMenu = lazyPart(async () => (await import('./SizeMenu')).SizeMenu);

/** A height this close to one line snaps to it. */
const snapPx = 12;

const oneLineBoxHeight = (box: HTMLElement) => {
  const { line, frame } = readLines(box);
  return line + frame;
};

/** Stores the height at which a gesture ended. One line is not stored: it lasts only while the box holds text. */
function commitComposerHeight(box: HTMLTextAreaElement, height: number): void {
  const oneLine = oneLineBoxHeight(box);
  if (height > oneLine + snapPx) setComposerHeight(Math.min(height, composerMaxHeight()));
  else if (box.value) previewComposerHeight(oneLine);
  else setComposerHeight(null);
}

/** The handle on the composer's top edge. A drag resizes the text box, and a tap opens the size menu. */
export function ComposerGrip() {
  const chosen = useStore(composerHeight);
  const [menuOpen, setMenuOpen] = useState(false);
  const wrap = useRef<HTMLDivElement>(null);
  const findBox = () => wrap.current?.closest('.composer')?.querySelector('textarea');
  const withBox = (action: (box: HTMLTextAreaElement) => void) => {
    const box = findBox();
    if (box) action(box);
  };

  return (
    <div ref={wrap} className="composer-grip-wrap">
      <Grip
        testId="composer-grip"
        chosen={chosen}
        height={() => findBox()?.offsetHeight}
        onDrag={(height) =>
          withBox((box) => {
            setMenuOpen(false);
            setComposerThin(false);
            setComposerHeight(Math.max(oneLineBoxHeight(box), Math.min(composerMaxHeight(), height)), false);
          })
        }
        onDragEnd={(height) => withBox((box) => commitComposerHeight(box, height))}
        onTap={() => setMenuOpen(!menuOpen)}
        onDoubleTap={() => {
          setMenuOpen(false);
          setComposerThin(false);
          setComposerHeight(null);
        }}
        onStep={(direction) =>
          withBox((box) =>
            commitComposerHeight(box, (composerHeight.get() ?? box.offsetHeight) + direction * readLines(box).line),
          )
        }
      />
      {menuOpen && <LazySizeMenu onClose={() => setMenuOpen(false)} />}
    </div>
  );
}
