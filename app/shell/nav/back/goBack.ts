import { type NavigateFunction, useLocation, useNavigate } from 'react-router';
import { parentRoute } from './parentRoute';

/** How many places of the app lie behind the present one; with none, going back would leave the app. */
export function historyIndex(): number {
  const state: unknown = globalThis.history?.state;
  const index = typeof state === 'object' && state !== null && 'idx' in state ? state.idx : 0;
  return typeof index === 'number' ? index : 0;
}

/** Climbs out of a place that was opened directly; false when nothing is above it. */
export function goToParent(navigate: NavigateFunction, path: string): boolean {
  const parent = parentRoute(path);
  if (!parent) return false;
  // The place is replaced, so that climbing out does not make the history grow.
  void navigate(parent, { replace: true });
  return true;
}

/** Leads back to where the user came from in the app, else to the place above. */
export function useGoBack(): () => void {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  return () => {
    if (historyIndex() > 0) void navigate(-1);
    else goToParent(navigate, pathname);
  };
}
