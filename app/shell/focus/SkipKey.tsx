import { type ComponentProps, useEffect, useRef } from 'react';
import { Key } from '~/shell/ui/Key';
import './skipKey.css';

/** The first key of a long page, which leads past its content. Only who comes to it by Tab sees it. */
export function SkipKey(props: ComponentProps<typeof Key>) {
  const key = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    const beginAtStart = (event: KeyboardEvent) => {
      // On a page that has just opened, the title has the focus. It stands after the header's keys.
      if (event.key !== 'Tab' || event.shiftKey || !document.activeElement?.matches('h1')) return;
      event.preventDefault();
      key.current?.focus();
    };
    document.addEventListener('keydown', beginAtStart);
    return () => document.removeEventListener('keydown', beginAtStart);
  }, []);
  return <Key ref={key} className="skip-key" data-dpad-skip="" {...props} />;
}
