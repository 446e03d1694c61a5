import { ArrowUpRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { openLink } from '~/core/native/links';
import { Key } from '~/shell/ui/Key';

/** A key that opens an address from a catalogue outside the app. */
export const OutsideKey = ({ url, testId, children }: { url: string; testId?: string; children: ReactNode }) => (
  <Key data-testid={testId} onClick={() => openLink(url)}>
    {children} <ArrowUpRight size="1em" aria-hidden />
  </Key>
);
