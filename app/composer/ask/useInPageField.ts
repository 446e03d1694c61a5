import { useEffect, useState } from 'react';

const pollMs = 50;

/** The text field of the page's content that has the focus. */
function focusedField(): Element | undefined {
  const focused = document.activeElement;
  return focused?.matches('.page > main :read-write') ? focused : undefined;
}

function followField(tell: (isInField: boolean) => void): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const check = () => {
    // The layout must not shift during a press, such as one on a result.
    if (document.documentElement.matches(':active')) checkIn(pollMs);
    else tell(focusedField() !== undefined);
  };
  const checkIn = (ms: number) => {
    clearTimeout(timer);
    timer = setTimeout(check, ms);
  };
  document.addEventListener('focusin', () => checkIn(0), { signal });
  document.addEventListener('focusout', () => checkIn(0), { signal });
  // The styles of a page with a dock keep room for the first results below a field.
  document.addEventListener('input', () => focusedField()?.scrollIntoView({ block: 'nearest' }), { signal });
  checkIn(0);
  return () => {
    clearTimeout(timer);
    listeners.abort();
  };
}

/** Whether the user is in a text field of the page's content. While they type there, it stays in sight. */
export function useInPageField(): boolean {
  const [isInField, setInField] = useState(false);
  useEffect(() => followField(setInField), []);
  return isInField;
}
