import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { type ChosenHeight, storedHeight } from '~/composer/box/composerHeight';
import { Grip } from '~/composer/box/Grip';
import { onViewportResize, viewportHeight } from '~/lib/dom/layout';
import { useStore } from '~/lib/store';
import { isTextFieldFocused } from '~/shell/gestures/keyboard';
import { columnOf } from '~/shell/threadColumn';
import { CardFollow } from './CardFollow';
import './questions.css';

/** What the question has to fit into, in px. */
interface DockSpace {
  /** The most that it may take without pushing anything else off the screen. */
  room: number;
  viewport: number;
  /** The window, with what the keyboard covers. */
  window: number;
  /** The bars are folded away, and the question may have the whole screen. */
  full: boolean;
}

/** The smallest height that the user can choose, if there is room for it. */
const leastPx = 96;
const leastRoomPx = 48;
const mostOfView = 0.75;

/** The dock's maximum height. */
const roomForDock = ({ room, viewport, full }: DockSpace): number =>
  Math.max(leastRoomPx, full ? room : Math.min(mostOfView * viewport, room));

/** The dock's height as the style sheet takes it. Without a chosen height it follows its question. */
function fitDock(chosen: ChosenHeight, space: DockSpace): { height?: number; maxHeight: number | string } {
  const room = roomForDock(space);
  // Without a header, it would begin under the system's bar.
  if (space.full) return { maxHeight: `calc(${room}px - var(--inset-top))` };
  if (chosen !== null) return { height: Math.min(chosen, room), maxHeight: room };
  return { maxHeight: Math.min(room, space.window / 2) };
}

/** A height that the user drags the dock to, kept within what is useful. */
const clampDockHeight = (height: number, room: number): number =>
  Math.max(Math.min(leastPx, room), Math.min(room, height));

const stepPx = 24;

const questionHeight = storedHeight('mivora.questionHeight');

function readSpace(dock: HTMLElement): DockSpace {
  const viewport = viewportHeight();
  const full = document.documentElement.classList.contains('bars-hidden');
  return { viewport, window: window.innerHeight, full, room: columnOf(dock)?.room(dock) ?? viewport };
}

/** The space around the dock, measured again whenever anything that it depends on may have changed. */
function useDockSpace(dock: RefObject<HTMLElement | null>): DockSpace | undefined {
  const [space, setSpace] = useState<DockSpace>();
  useLayoutEffect(() => {
    const element = dock.current;
    if (!element) return;
    const read = () => setSpace(readSpace(element));
    read();
    const stopColumn = columnOf(element)?.subscribe(read);
    const classes = new MutationObserver(read);
    classes.observe(document.documentElement, { attributeFilter: ['class'] });
    const stopResize = onViewportResize(read);
    return () => {
      stopColumn?.();
      classes.disconnect();
      stopResize();
    };
  }, [dock]);
  return space;
}

/** The frame above the composer that holds the agent's open question. The user may drag it to a height. */
export function QuestionDock({ children }: { children: ReactNode }) {
  const dock = useRef<HTMLDivElement>(null);
  const space = useDockSpace(dock);
  // The keyboard takes much of the room, and what the user writes has to stay in sight.
  useEffect(() => {
    const focused = document.activeElement;
    if (space && isTextFieldFocused() && dock.current?.contains(focused)) focused?.scrollIntoView({ block: 'nearest' });
  }, [space]);
  const stored = useStore(questionHeight);
  const [dragged, setDragged] = useState<ChosenHeight>(null);

  const settle = (height: ChosenHeight) => {
    questionHeight.set(height && Math.round(height));
    setDragged(null);
  };
  const clamp = (height: number) => (space ? clampDockHeight(height, roomForDock(space)) : height);
  const chosen = dragged ?? stored;
  const readHeight = () => dock.current?.offsetHeight ?? 0;
  return (
    <div ref={dock} className={space?.full ? 'ask-dock full' : 'ask-dock'} style={space && fitDock(chosen, space)}>
      {!space?.full && (
        <Grip
          testId="question-grip"
          chosen={chosen}
          height={readHeight}
          onDrag={(height) => setDragged(clamp(height))}
          onDragEnd={(height) => settle(clamp(height))}
          onDoubleTap={() => settle(null)}
          onStep={(direction) => settle(clamp(readHeight() + direction * stepPx))}
        />
      )}
      {children}
      <CardFollow dock={dock} />
    </div>
  );
}
