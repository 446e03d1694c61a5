import { type KeyboardEvent, type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { type ChosenHeight, storedHeight } from '~/composer/box/storedHeight';
import { useGrip } from '~/composer/chrome/useGrip';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { onViewportResize, viewportHeight } from '~/lib/viewport';
import { clampDockHeight, type DockSpace, fitDock, roomForDock } from './dockHeight';
import './questions.css';

const stepPx = 24;

const questionHeight = storedHeight('mivora.questionHeight');

function readSpace(dock: HTMLElement): DockSpace {
  const footer = dock.closest('.footer');
  return {
    viewport: viewportHeight(),
    window: window.innerHeight,
    threadTop: dock.closest('.thread')?.getBoundingClientRect().top ?? 0,
    restOfFooter: footer ? footer.scrollHeight - dock.offsetHeight : 0,
    full: document.documentElement.classList.contains('bars-hidden'),
  };
}

/** The space around the dock, read anew whenever anything that it depends on may have changed. */
function useDockSpace(dock: RefObject<HTMLElement | null>): DockSpace | undefined {
  const [space, setSpace] = useState<DockSpace>();
  useLayoutEffect(() => {
    const element = dock.current;
    if (!element) return;
    const read = () => setSpace(readSpace(element));
    read();
    const sizes = new ResizeObserver(read);
    const footer = element.closest('.footer');
    if (footer) sizes.observe(footer);
    const classes = new MutationObserver(read);
    classes.observe(document.documentElement, { attributeFilter: ['class'] });
    const stopResize = onViewportResize(read);
    return () => {
      sizes.disconnect();
      classes.disconnect();
      stopResize();
    };
  }, [dock]);
  return space;
}

/** The frame above the composer in which the agent's open question stands. The user may drag it to a height. */
export function QuestionDock({ children }: { children: ReactNode }) {
  const t = useTranslate();
  const dock = useRef<HTMLDivElement>(null);
  const space = useDockSpace(dock);
  const stored = useStore(questionHeight);
  const [dragged, setDragged] = useState<ChosenHeight>(null);

  const settle = (height: ChosenHeight) => {
    questionHeight.set(height && Math.round(height));
    setDragged(null);
  };
  const clamp = (height: number) => clampDockHeight(height, space ? roomForDock(space) : height);
  const grip = useGrip({
    height: () => dock.current?.offsetHeight,
    onDrag: (height) => setDragged(clamp(height)),
    onDragEnd: () => settle(dragged),
    onDoubleTap: () => settle(null),
  });
  const press = (event: KeyboardEvent) => {
    const steps = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    if (!steps) return;
    event.preventDefault();
    settle(clamp((dock.current?.offsetHeight || 96) + steps * stepPx));
  };

  const label = t('composer.resize');
  const chosen = dragged ?? stored;
  return (
    <div ref={dock} className={space?.full ? 'ask-dock full' : 'ask-dock'} style={space && fitDock(chosen, space)}>
      {!space?.full && (
        <hr
          className="grip"
          tabIndex={0}
          aria-orientation="horizontal"
          aria-label={label}
          aria-valuenow={chosen ?? 0}
          aria-valuetext={chosen === null ? t('composer.sizeAuto') : undefined}
          title={label}
          data-testid="question-grip"
          data-dpad-skip
          onKeyDown={press}
          onDoubleClick={() => settle(null)}
          {...grip}
        />
      )}
      {children}
    </div>
  );
}
