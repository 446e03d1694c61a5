import { Navigate } from 'react-router';
import { BootScreen } from '~/shell/brand/BootScreen';

/** Leads on to another place, which takes this one's entry in the history. Until it shows, the page looks as at start. */
export const Redirect = ({ to }: { to: string }) => (
  <>
    <BootScreen />
    <Navigate to={to} replace />
  </>
);
