import { useEffect } from 'react';
import { useNavigate } from 'react-router';
import { onShareIn } from '~/core/native/shareIn';

/** Opens what another app on the phone shares with this one. */
export function useSharedItems(): void {
  const navigate = useNavigate();
  useEffect(() => onShareIn((share) => void navigate('/share', { state: { share } })), [navigate]);
}
