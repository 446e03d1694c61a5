import type { ReactNode } from 'react';
import { type CiState, ciStateKey, knownCiState } from '~/core/model/git/forge';
import { isWebAddress } from '~/core/native/webAddress';
import { useTranslate } from '~/i18n/runtime';
import { CiDot } from '~/shell/controls/CiDot';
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

/** The state of the checks in words, linked to their page if they have one. */
export function CiChip({ ci, testId = 'ci-chip' }: { ci?: CiState | null; testId?: string }) {
  const t = useTranslate();
  if (!ci) return null;
  return (
    <ForgeLink url={ci.url} testId={testId} ci={ci.state}>
      <span className={`ci-dot ci-${knownCiState(ci.state)}`} aria-hidden /> {t(ciStateKey(ci.state))}
    </ForgeLink>
  );
}

/** Each check with its state. */
export function CiChecks({ ci }: { ci?: CiState | null }) {
  if (!ci?.checks?.length) return null;
  return (
    <ul className="ci-checks" data-testid="ci-checks">
      {ci.checks.map((check) => (
        <li key={check.name}>
          <CiDot ci={check} /> <ForgeLink url={check.url}>{check.name}</ForgeLink>
        </li>
      ))}
    </ul>
  );
}
