import { useEffect } from 'react';
import { useLocation } from 'react-router';
import { useBarsHidden } from './bars';
import { HiddenCorners, ShownCorner } from './corners/Corners';
import { followCorners } from './corners/followCorners';
import { markRail } from './corners/railMarks';
import { useBarsRules } from './useBarsRules';
import './bars.css';

/** Whether a page with its bars shown offers full screen by a key: those where the user talks to an agent. */
const offersFullScreen = (path: string) => path === '/new' || (path.startsWith('/t/') && !path.includes('/agents/'));

/** Lets the bars around every page come and go, and keeps the keys on the page that bring them back. */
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
