import { ArrowUpRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { openLink } from '~/core/native/links';
import { Key } from '~/shell/ui/Key';

interface OutsideKeyProps {
  url: string;
  /** By default another app may take the link; `openExternal` asks for the browser. */
  open?: (url: string) => unknown;
  testId?: string;
  children: ReactNode;
}

/** A key that opens an address from a catalogue outside the app. */
export const OutsideKey = ({ url, open = openLink, testId, children }: OutsideKeyProps) => (
  <Key data-testid={testId} onClick={() => open(url)}>
    {children} <ArrowUpRight size="1em" aria-hidden />
  </Key>
);
