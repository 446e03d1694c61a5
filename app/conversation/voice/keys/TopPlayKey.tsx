import { useState } from 'react';
import { useRowItem } from '~/conversation/timeline/useRowItem';
import { footerOf } from '~/conversation/viewport/distance';
import { pageSelector } from '~/shell/pageSelectors';
import { MessagePlayKey } from './MessagePlayKey';

const leastTallPx = 120;

/** Reports whether an element is taller than the visible part of its view. Returns a function that stops it. */
function TallMessageTest(element: HTMLElement, view: HTMLElement, report: (tall: boolean) => void): () => void {
  const footer = footerOf(view);
  const sizes = new ResizeObserver(() => {
    report(element.offsetHeight > Math.max(leastTallPx, view.clientHeight - (footer?.offsetHeight ?? 0)));
  });
  // Only rows on screen are measured: measuring one that the browser has skipped would lay it out.
  const onScreen = new IntersectionObserver((entries) => {
    sizes.disconnect();
    if (entries.at(-1)?.isIntersecting) for (const part of [element, view, footer]) if (part) sizes.observe(part);
  });
  onScreen.observe(element.closest('.msg') ?? element);
  return () => {
    onScreen.disconnect();
    sizes.disconnect();
  };
}

function KeyWhileTall() {
  const [tall, setTall] = useState(false);
  const observe = (element: HTMLElement | null) => {
    const bubble = element?.parentElement;
    const view = bubble?.closest<HTMLElement>(pageSelector.viewport);
    return bubble && view ? TallMessageTest(bubble, view, setTall) : undefined;
  };
  return (
    <div ref={observe} className="msg-top-key" hidden={!tall}>
      {tall && <MessagePlayKey />}
    </div>
  );
}

/** Repeats the play key at the top of a spoken reply that is too tall to show its foot at the same time. */
export function TopPlayKey() {
  const { message, live } = useRowItem();
  return (message?.spoken?.id !== undefined || live) && <KeyWhileTall />;
}
