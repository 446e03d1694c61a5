import { LoadState } from '~/shell/ui/feedback/LoadState';
import type { SettingsData } from './state/useSettingsData';

/** Why sections are missing that a server did not answer for. */
export function Unanswered({ loads }: { loads: SettingsData['unanswered']['current'] }) {
  const [first] = loads;
  if (!first) return null;
  const reload = () => {
    for (const load of loads) load.reload();
  };
  return <LoadState of={{ data: undefined, loading: false, error: first.error, reload }} />;
}
