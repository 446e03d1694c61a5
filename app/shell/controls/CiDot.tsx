/*
 * Draws nothing without a CI status; otherwise one translated text serves as both accessible name
 * and tooltip.
 */
import { type CiState, ciStateKey, knownCiState } from '~/core/model/git/forge';
import { useTranslate } from '~/i18n/runtime';
import './ciDot.css';

/** The CI status as a dot. */
export function CiDot({ ci }: { ci?: Pick<CiState, 'state'> | null }) {
  // Stays above the early return, as hooks must run on every render.
  const t = useTranslate();
  if (!ci) return null;
  const text = t(ciStateKey(ci.state));
  return (
    <span
      className={`ci-dot ci-${knownCiState(ci.state)}`}
      role="img"
      aria-label={text}
      title={text}
      data-testid="ci-dot"
      data-ci={ci.state}
    />
  );
}
