import { useEffect, useRef } from 'react';
import { reportView } from '~/core/api/devices/stage';
import { viewOfPath } from './viewOfPath';

/** Reports this device's view to its followers, except while it follows another device itself. */
export function useViewReport(path: string, query: string, enabled: boolean, paused: boolean): void {
  const reported = useRef('');
  useEffect(() => {
    if (paused) reported.current = '';
    const view = enabled && !paused ? viewOfPath(path, query) : undefined;
    if (!view) return;
    const key = [view.view, view.session, view.path].join('|');
    if (key === reported.current) return;
    reported.current = key;
    reportView(view).catch(() => {
      // The next navigation reports again.
      if (reported.current === key) reported.current = '';
    });
  }, [path, query, enabled, paused]);
}
