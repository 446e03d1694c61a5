import { useEffect, useLayoutEffect, useRef } from 'react';
import type { Id } from '~/lib/data/fields';
import { isOpenToView } from '~/shell/dpad/targets';
import { focusOn, isFocusLost } from '~/shell/focus/trackFocus';

/**
 * Brings what came of a question into sight, if its card was. The card has become smaller, and may lie above the window or
 * under the header.
 */
export function useOutcomeInSight(outcome: unknown, approvalKey: Id | undefined) {
  const card = useRef<HTMLElement>(null);
  const line = useRef<HTMLParagraphElement>(null);
  const wasInSight = useRef(false);
  useEffect(() => {
    const observer = new IntersectionObserver((entries) => {
      wasInSight.current = Boolean(entries.at(-1)?.isIntersecting);
    });
    if (card.current) observer.observe(card.current);
    return () => observer.disconnect();
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: without what it asked, the card is smaller, too
  useLayoutEffect(() => {
    if (!outcome || !card.current || !line.current || !wasInSight.current) return;
    if (isFocusLost()) focusOn(line.current);
    const [title = line.current] = card.current.children;
    if (![title, line.current].every(isOpenToView)) line.current.scrollIntoView({ block: 'center' });
  }, [outcome, approvalKey]);
  return { card, line };
}
