import { useEffect } from 'react';
import { useNavigate } from 'react-router';
import { onShareIn } from '~/core/native/shareIn';
import { useAssistKey } from './useAssistKey';
import { useHandsFreeKey } from './useHandsFreeKey';
import { useNotificationTaps } from './useNotificationTaps';

/** Handles the ways the phone opens the app: a notification, the assistant and hands-free keys, a share. */
export function LaunchListeners(): null {
  const navigate = useNavigate();
  useNotificationTaps();
  useAssistKey();
  useHandsFreeKey();
  useEffect(() => onShareIn((share) => void navigate('/share', { state: { share } })), [navigate]);
  return null;
}
