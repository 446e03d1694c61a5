import { type ComponentProps, useEffect, useEffectEvent, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { observeWidth, oncePerFrame, onViewportResize } from '~/lib/dom/layout';
import { textSizeEvent } from '~/shell/start/textSize/textSize';
import { columnOf } from '~/shell/threadColumn';
import { composerHeight } from './composerHeight';
import { type BoxRows, measureBox } from './measureBox';
import { useBoxText } from './useBoxText';

export interface AutoGrowProps extends Omit<ComponentProps<'textarea'>, 'value'>, Partial<BoxRows> {
  value?: string;
}

/** Calls back when the composer folds or unfolds, and when dictation starts or stops. */
function onModeChange(box: HTMLElement, changed: () => void): () => void {
  const root = document.documentElement;
  const read = () => `${root.classList.contains('mic-open')} ${getComputedStyle(box).maxHeight}`;
  let mode = read();
  const observer = new MutationObserver(() => {
    const next = read();
    if (next === mode) return;
    mode = next;
    changed();
  });
  observer.observe(root, { attributeFilter: ['class'] });
  return () => observer.disconnect();
}

/**
 * Whether a box still has the right height for its text. Measuring lays out the page twice, and most typed letters need
 * no other height: what is added at the end never takes fewer lines.
 */
function isStillRight(box: HTMLTextAreaElement, measuredText: string): boolean {
  if (box.value === measuredText) return true;
  // A placeholder may have taken more lines than the first letter does.
  return measuredText !== '' && box.value.startsWith(measuredText) && box.scrollHeight <= box.clientHeight;
}

/** A text box that grows with its text up to `maxRows` lines, and then scrolls. */
export function AutoGrow(props: AutoGrowProps) {
  const { rows = 1, maxRows = 8, resizable = false, ref, value = '', onChange, ...rest } = props;
  const box = useRef<HTMLTextAreaElement>(null);
  useImperativeHandle(ref, () => box.current as HTMLTextAreaElement);

  const { shown, ...text } = useBoxText(box, value, onChange);
  const measured = useRef({ text: '', width: 0 });
  const measureNow = useEffectEvent(() => {
    if (!box.current) return;
    const width = measureBox(box.current, { rows, maxRows, resizable });
    measured.current = { text: box.current.value, width };
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: they are read in the event
  useLayoutEffect(() => measureNow(), [rows, maxRows, resizable]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text is read from the box
  useLayoutEffect(() => {
    if (box.current && !isStillRight(box.current, measured.current.text)) measureNow();
  }, [shown]);

  useEffect(() => {
    if (!box.current) return;
    const remeasure = () => measureNow();
    const stops = [
      // It also tells the width that the box was first measured with.
      observeWidth(box.current, (width) => width === measured.current.width || measureNow()),
      onViewportResize(remeasure),
    ];
    const column = columnOf(box.current);
    if (column) stops.push(column.subscribe(remeasure));
    if (resizable) stops.push(composerHeight.subscribe(remeasure), onModeChange(box.current, remeasure));
    const listeners = new AbortController();
    const { signal } = listeners;
    document.fonts.addEventListener('loadingdone', remeasure, { signal });
    window.addEventListener(textSizeEvent, oncePerFrame(remeasure, signal), { signal });
    return () => {
      listeners.abort();
      for (const stop of stops) stop();
    };
  }, [resizable]);

  return <textarea {...rest} {...text} ref={box} rows={rows} />;
}
