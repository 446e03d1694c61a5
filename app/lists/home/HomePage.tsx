import { useSeen } from '~/core/notices/seen';
import { useTranslate } from '~/i18n/runtime';
import { NewChatKey } from '~/lists/list/NewChatKey';
import { RefreshKey } from '~/lists/list/RefreshKey';
import { useServerChoice } from '~/lists/model/serverChoice';
import { usePageContext } from '~/shell/ask/pageInView';
import { ServerStrip } from '~/shell/controls/servers/ServerStrip';
import { Nav } from '~/shell/nav/Nav';
import { UserChip } from '~/shell/profile/UserChip';
import { useContentLoading } from '~/shell/start/firstContent';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { PageDock } from '~/shell/ui/page/PageDock';
import { SpeechControls } from '~/speech/player/SpeechControls';
import { homeSummary } from './dashboardRules';
import { HomeSections } from './HomeSections';
import { SpeechDefaultChip } from './SpeechDefaultChip';
import { useDashboard } from './useDashboard';
import './home.css';
import '~/lists/home/rows/rows.css';

/** The first screen: what needs the user, what is working and what was said, on every server in use. */
export function HomePage() {
  const t = useTranslate();
  const choice = useServerChoice();
  const view = useDashboard(choice.on);
  const { data, stale, error, skew, reload } = view;
  const { isNewerThanSeen } = useSeen();
  const unread = data?.replies?.filter(({ session, at }) => isNewerThanSeen(session, (at + skew) * 1_000)) ?? [];
  useContentLoading(!data && !error);
  usePageContext({ label: t('nav.home'), summary: data && homeSummary(t, data, unread) });

  return (
    <div className="page home-page">
      <header className="bar">
        <Nav current="home" />
        <RefreshKey loading={!error} stale={stale} testId="dash-refresh" onClick={reload} />
        <SpeechDefaultChip />
        <UserChip />
      </header>
      <main>
        <ServerStrip {...choice} />
        {data && <HomeSections data={data} view={view} unread={unread} />}
        {data && <p className="load-state dash-empty">{t('settings.nothingWaiting')}</p>}
        <LoadState of={{ data, error, loading: !data, reload }} />
      </main>
      <PageDock>
        <NewChatKey withLabel />
        <SpeechControls />
      </PageDock>
    </div>
  );
}
