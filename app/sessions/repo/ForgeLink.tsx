import type { ReactNode } from 'react';
import { isWebAddress } from '~/core/native/webAddress';
import './ci.css';

interface ForgeLinkProps {
  url: string | null | undefined;
  testId?: string;
  /** The state of the checks that it leads to. */
  ci?: string;
  children: ReactNode;
}

/** A link to a forge's page, in a new tab. Without a web address it is plain text. */
export function ForgeLink({ url, testId, ci, children }: ForgeLinkProps) {
  const common = { className: 'forge-link', 'data-testid': testId, 'data-ci': ci };
  if (!url || !isWebAddress(url)) return <span {...common}>{children}</span>;
  return (
    <a {...common} href={url} target="_blank" rel="noreferrer">
      {children}
      <span aria-hidden> ↗</span>
    </a>
  );
}
