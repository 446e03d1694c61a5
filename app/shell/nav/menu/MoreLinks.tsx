/*
 * Lists the menu's links to pages outside the sections, followed by rows for available updates and
 * the settings link. Documents and audio mode appear on a condition; the other links are always
 * there.
 */
import { Link } from 'react-router';
import { useAudioMode } from '~/core/device/audioMode';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { hasScreen } from '~/shell/nav/hasScreen';
import { UpdateRow } from '~/shell/nav/updates/UpdateRow';
import { useAppUpdate } from '~/shell/nav/updates/useAppUpdate';

/** The menu's links outside any section, and available updates. */
export function MoreLinks({ leave }: { leave: () => void }) {
  const t = useTranslate();
  const audioMode = useAudioMode();
  const update = useAppUpdate(true);
  // `onClick` runs before the router handles the click, so `leave` is called first and the
  // navigation follows. The `bridges` row below hangs on the app's update record and can't appear
  // without it.
  const link = (to: string, label: TextKey) => (
    <Link className="menu-link" to={to} onClick={leave}>
      {t(label)}
    </Link>
  );
  return (
    <div className="menu-links">
      {hasScreen('/docs') && link('/docs', 'nav.documents')}
      {audioMode && link('/audio-mode', 'nav.audioMode')}
      {link('/find', 'nav.searchThreads')}
      {link('/about', 'about.title')}
      {link('/about#whats-new', 'about.whatsNew')}
      {update && <UpdateRow app="mivora" record={update} />}
      {update?.bridges && <UpdateRow app="bridges" record={update.bridges} />}
      {link('/settings', 'settings.title')}
    </div>
  );
}
