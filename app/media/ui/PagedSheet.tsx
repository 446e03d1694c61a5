import type { ComponentProps } from 'react';
import { useBackClose } from '~/shell/overlay/backStack';
import { Sheet } from '~/shell/overlay/Sheet';

interface PagedSheetProps extends ComponentProps<typeof Sheet> {
  /** The page draws its own key that goes back. */
  ownBackKey?: boolean;
}

/** A sheet whose pages lead on to others. Escape and the phone's back key go back by one, and close only the first. */
export function PagedSheet({ onBack, ownBackKey, ...sheet }: PagedSheetProps) {
  useBackClose(onBack !== undefined, () => onBack?.());
  return <Sheet {...sheet} onBack={ownBackKey ? undefined : onBack} />;
}
