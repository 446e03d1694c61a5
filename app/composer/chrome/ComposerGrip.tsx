import { type KeyboardEvent, useRef, useState } from 'react';
import {
  composerHeight,
  composerMaxHeight,
  previewComposerHeight,
  setComposerHeight,
} from '~/composer/box/composerHeight';
import { readLines } from '~/composer/box/measureBox';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { SizeMenu } from './SizeMenu';
import { setComposerThin } from './thin';
import { useGrip } from './useGrip';
import './composer.css';

/** A height this close to one line means one line. */
const snapPx = 12;

const oneLineBoxHeight = (box: HTMLElement) => {
  const { line, frame } = readLines(box);
  return line + frame;
};

/** Where the user let the box's height go: kept, or one line for as long as it holds text, or up to the text again. */
function commitComposerHeight(box: HTMLTextAreaElement, height: number): void {
  const oneLine = oneLineBoxHeight(box);
  if (height > oneLine + snapPx) setComposerHeight(Math.min(height, composerMaxHeight()));
  else if (box.value) previewComposerHeight(oneLine);
  else setComposerHeight(null);
}

/** The handle on the composer's top edge: dragged, it sizes the text box; tapped, it offers the sizes. */
export function ComposerGrip() {
  const t = useTranslate();
  const height = useStore(composerHeight);
  const [menuOpen, setMenuOpen] = useState(false);
  const spot = useRef<HTMLDivElement>(null);
  const findBox = () => spot.current?.closest('.composer')?.querySelector('textarea');

  const grip = useGrip({
    height: () => findBox()?.offsetHeight,
    onDrag(dragged) {
      const box = findBox();
      if (!box) return;
      setMenuOpen(false);
      setComposerThin(false);
      setComposerHeight(Math.max(oneLineBoxHeight(box), Math.min(composerMaxHeight(), dragged)), false);
    },
    onDragEnd() {
      const box = findBox();
      if (box) commitComposerHeight(box, composerHeight.get() ?? oneLineBoxHeight(box));
    },
    onTap: () => setMenuOpen(!menuOpen),
    onDoubleTap() {
      setMenuOpen(false);
      setComposerThin(false);
      setComposerHeight(null);
    },
  });

  const press = (event: KeyboardEvent) => {
    const box = findBox();
    const steps = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    if (!box || !(steps || event.key === 'Enter' || event.key === ' ')) return;
    event.preventDefault();
    if (steps) commitComposerHeight(box, (composerHeight.get() ?? box.offsetHeight) + steps * readLines(box).line);
    else setMenuOpen(!menuOpen);
  };
  const label = t('composer.resize');
  return (
    <div ref={spot} className="grip-spot">
      <hr
        className="grip"
        tabIndex={0}
        aria-orientation="horizontal"
        aria-label={label}
        aria-valuenow={height ?? 0}
        aria-valuetext={height === null ? t('composer.sizeAuto') : undefined}
        title={label}
        data-testid="composer-grip"
        data-dpad-skip
        onKeyDown={press}
        {...grip}
      />
      {menuOpen && <SizeMenu onClose={() => setMenuOpen(false)} />}
    </div>
  );
}
