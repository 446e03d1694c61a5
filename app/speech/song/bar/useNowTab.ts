import { useMatch, useNavigate } from 'react-router';

/** Opens the media page's Now tab on the song or on the reply, and says whether that page is open already. */
export function useNowTab() {
  const navigate = useNavigate();
  const isOpen = useMatch('/media') !== null;
  const open = (shown: 'song' | 'reply') =>
    void navigate('/media', { state: { tab: 'now', [shown]: true }, replace: isOpen });
  return { isOpen, open };
}
