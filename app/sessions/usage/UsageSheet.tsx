/*
 * Shows in a sheet how full the plan's windows are for the page's server, with a link to the agent
 * settings. One load feeds the bars, the credit line and the hide choices, so they agree with each
 * other. Until it yields windows, a note stands in their place.
 */
import { Link } from 'react-router';
import { fetchUsage } from '~/core/api/settings/agents';
import { usePageServer } from '~/core/net/pageServer';
import { setSettingsServer } from '~/core/net/routing/pinnedServers';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { Sheet } from '~/shell/overlay/Sheet';
import { Note } from '~/shell/ui/Note';
import { creditText } from './creditText';
import { UsageHideChoices } from './UsageHideChoices';
import { UsageWindows } from './UsageWindows';

/** How much of the plan of the page's server is used, and the choice to hide the warnings about it. */
export function UsageSheet({ onClose }: { onClose: () => void }) {
  const t = useTranslate();
  const server = usePageServer();
  const { data, loading } = useLoad([server], (signal) => fetchUsage({ signal, server }));
  const windows = data?.windows ?? [];
  // Credit counts only once a window is used up: at 99 percent the line is left out, at 100 it
  // shows, unless `creditText` has nothing to say.
  const credit = windows.some(({ percent }) => percent >= 100) && creditText(t, data?.extra);
  const title = t('harnesses.usageTitle');
  // The settings keep their own choice of server, so it is set to this one before they open.
  const leaveForSettings = () => {
    setSettingsServer(server);
    onClose();
  };
  return (
    <Sheet label={title} onClose={onClose}>
      {windows.length === 0 ? (
        <Note>{t(loading ? 'common.loading' : 'statusLine.usageNone')}</Note>
      ) : (
        <>
          <UsageWindows windows={windows} compact />
          {credit && <p data-testid="usage-credit">{credit}</p>}
          <UsageHideChoices server={server} windows={windows} onClose={onClose} />
        </>
      )}
      <Link className="link" to="/settings/agents" data-testid="usage-settings" onClick={leaveForSettings}>
        {t('statusLine.usageSettings')}
      </Link>
    </Sheet>
  );
}
