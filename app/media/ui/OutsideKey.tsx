import { ArrowUpRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { openExternal } from '~/core/native/links';
import { Key } from '~/shell/ui/Key';

interface OutsideKeyProps {
  url: string;
  testId?: string;
  children: ReactNode;
}

/** A key that opens an address from a catalogue outside the app. */
export const OutsideKey = ({ url, testId, children }: OutsideKeyProps) => (
  <Key data-testid={testId} onClick={() => openExternal(url)}>
    {children} <ArrowUpRight size="1em" aria-hidden />
  </Key>
);
