import { useRef, useState } from 'react';
import {
  composerHeight,
  composerMaxHeight,
  previewComposerHeight,
  setComposerHeight,
} from '~/composer/box/composerHeight';
import { readLines } from '~/composer/box/measureBox';
import { useStore } from '~/lib/store';
import { Grip } from './Grip';
import { SizeMenu } from './SizeMenu';
import { setComposerThin } from './thin';
import './composer.css';

/** A height this close to one line means one line. */
const snapPx = 12;

const oneLineBoxHeight = (box: HTMLElement) => {
  const { line, frame } = readLines(box);
  return line + frame;
};

/** Takes the height that the user let go at. One line lasts for as long as the box holds text. */
function commitComposerHeight(box: HTMLTextAreaElement, height: number): void {
  const oneLine = oneLineBoxHeight(box);
  if (height > oneLine + snapPx) setComposerHeight(Math.min(height, composerMaxHeight()));
  else if (box.value) previewComposerHeight(oneLine);
  else setComposerHeight(null);
}

/** The handle on the composer's top edge: dragged, it sizes the text box; tapped, it offers the usual sizes. */
export function ComposerGrip() {
  const chosen = useStore(composerHeight);
  const [menuOpen, setMenuOpen] = useState(false);
  const spot = useRef<HTMLDivElement>(null);
  const findBox = () => spot.current?.closest('.composer')?.querySelector('textarea');
  const withBox = (act: (box: HTMLTextAreaElement) => void) => {
    const box = findBox();
    if (box) act(box);
  };

  return (
    <div ref={spot} className="grip-spot">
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
      {menuOpen && <SizeMenu onClose={() => setMenuOpen(false)} />}
    </div>
  );
}
