import { useEffect } from 'react';
import { useNavigate } from 'react-router';
import { onShareIn } from '~/core/native/files/shareIn';
import { isPaired } from '~/core/pairing/pairings';
import { heldShares } from '~/core/share/heldShares';
import { useAssistKey } from './useAssistKey';
import { useHandsFreeKey } from './useHandsFreeKey';
import { useNotificationTaps } from './useNotificationTaps';

/** Handles the ways the phone opens the app: a notification, the assistant and hands-free keys, a share. */
export function LaunchListeners(): null {
  const navigate = useNavigate();
  useNotificationTaps();
  useAssistKey();
  useHandsFreeKey();
  useEffect(
    () =>
      onShareIn((share) => {
        // The share page leads an unpaired app to pairing, which drops the router state.
        if (!isPaired()) heldShares.set((held) => [...held, share]);
        void navigate('/share', { state: { share } });
      }),
    [navigate],
  );
  return null;
}
