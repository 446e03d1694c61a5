import { useLocation, useNavigate } from 'react-router';
import { isRecord } from '~/lib/data/records';

/** Returns a function that removes fields from the router state, so that a reload or Back does not bring them again. */
export function useDropFromState(): (...names: string[]) => void {
  const navigate = useNavigate();
  const { search, state } = useLocation();
  return (...names) => {
    const kept = Object.entries(isRecord(state) ? state : {}).filter(([name]) => !names.includes(name));
    void navigate({ search }, { replace: true, state: Object.fromEntries(kept) });
  };
}
