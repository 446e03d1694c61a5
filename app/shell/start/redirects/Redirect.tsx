import { Navigate } from 'react-router';
import { BootScreen } from '~/shell/brand/BootScreen';

/** Redirects, replacing the history entry, and shows the boot screen meanwhile. */
export const Redirect = ({ to }: { to: string }) => (
  <>
    <BootScreen />
    <Navigate to={to} replace />
  </>
);
