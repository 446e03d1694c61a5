import { type CiState, ciStateKey, knownCiState } from '~/core/git/ci';
import { useTranslate } from '~/i18n/runtime';
import { CiDot } from '~/shell/controls/git/CiDot';
import { ForgeLink } from './ForgeLink';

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
