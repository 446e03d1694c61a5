import { useEffect } from 'react';
import { useLocation } from 'react-router';
import { useBarsHidden } from './bars';
import { HiddenCorners, ShownCorner } from './corners/Corners';
import { followCorners } from './corners/followCorners';
import { markRail } from './corners/railMarks';
import { useBarsRules } from './useBarsRules';

/** Only pages where the user talks to an agent have a full-screen key. */
const offersFullScreen = (path: string) => path === '/new' || (path.startsWith('/t/') && !path.includes('/agents/'));

/** Hides and shows the bars on every page, and renders the corner keys. */
export function BarsController() {
  const { pathname } = useLocation();
  const hidden = useBarsHidden();
  const offered = offersFullScreen(pathname);
  const showsKeys = hidden || offered;
  useBarsRules(pathname);
  useEffect(markRail, []);
  useEffect(() => (showsKeys ? followCorners() : undefined), [showsKeys]);
  if (hidden) return <HiddenCorners />;
  return offered && <ShownCorner />;
}
