import { useEffect } from 'react';
import { setNativeHeader } from '~/core/native/surfaces/header';
import { collapseSpaces } from '~/lib/text';
import { pageSelector } from '~/shell/pageSelectors';

/** When a page's title is read after it opened, in ms: some titles come with the page's data. */
const headerTitleDelays = [0, 300, 1_000, 2_500];

function pageTitle(): string {
  const heading = document.querySelector(pageSelector.heading);
  const title = heading?.querySelector(pageSelector.titleButton) ?? heading;
  // A title that is shortened to fit has its whole text as its label.
  return collapseSpaces(title?.ariaLabel ?? title?.textContent ?? '');
}

/** Tells the phone shell what the open page is called. Each page needs one of its own. */
export function HeaderTitleReporter(): null {
  useEffect(() => {
    const timers = headerTitleDelays.map((delay) => setTimeout(() => setNativeHeader(pageTitle()), delay));
    return () => timers.forEach(clearTimeout);
  }, []);
  return null;
}
