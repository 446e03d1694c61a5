import { useEffect } from 'react';
import { useLocation } from 'react-router';
import { dropNewsShownAt, isShownAt, lateNews, mostLateNews, startCutOffNews } from '~/core/notices/lateNews';
import { useUnlisted } from '~/core/notices/listed';
import { useNotices } from '~/core/notices/noticeList';
import { startNoticeSources } from '~/core/notices/raise';
import { useDemoMode, usePaired } from '~/core/pairing/pairingHooks';
import { useStatesForNotices } from '~/core/sessions/reads/states';
import { useStore } from '~/lib/store';
import { LateNewsToast } from './LateNewsToast';
import { NoticeFrame } from './NoticeFrame';
import { NoticeToast } from './NoticeToast';
import { SongToast, useSongNews } from './SongToast';

/** The stack of in-app notices: what the open page doesn't show by itself, and how things went that were left. */
export function NoticeStack() {
  const [isPaired, isDemo] = [usePaired(), useDemoMode()];
  useStatesForNotices(isPaired && !isDemo);
  useEffect(startNoticeSources, []);
  useEffect(startCutOffNews, []);
  const { pathname } = useLocation();
  const all = useNotices();
  const unlisted = useUnlisted(all, ({ session }) => session);
  const notices = all.filter((notice) => notice.kind === 'news' || unlisted.includes(notice));
  const allLate = useStore(lateNews);
  const late = allLate.filter((news) => !isShownAt(pathname, news)).slice(0, mostLateNews);
  // biome-ignore lint/correctness/useExhaustiveDependencies: news may come while the user is there
  useEffect(() => dropNewsShownAt(pathname), [pathname, allLate]);
  const [song, showSong] = useSongNews();
  return (
    <NoticeFrame shown={late.length > 0 || notices.length > 0 || song !== undefined}>
      {late.map((news) => (
        <LateNewsToast key={news.id} news={news} />
      ))}
      {notices.map((notice) => (
        <NoticeToast key={notice.id} notice={notice} />
      ))}
      {song !== undefined && <SongToast text={song} onClose={() => showSong()} />}
    </NoticeFrame>
  );
}
