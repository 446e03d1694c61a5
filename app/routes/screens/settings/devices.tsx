import { useState } from 'react';
import { Navigate } from 'react-router';
import { currentPairingInfo } from '~/core/servers/pairings';
import { DevicesPage } from '~/devices/list/DevicesPage';

export default function DevicesRoute() {
  // Checked once: when this device revokes itself, the page decides where to go.
  const [hasPairing] = useState(() => Boolean(currentPairingInfo()));
  return hasPairing ? <DevicesPage /> : <Navigate to="/settings" replace />;
}
