import { type ReactNode, useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { startCutOffNews } from '~/core/notices/lateNews';
import { useListedThreads } from '~/core/notices/listed';
import { dropNewsShownAt, isShownAt, lateNews } from '~/core/notices/newsList';
import { startNoticeSources } from '~/core/notices/raise';
import { useDemoMode, usePaired } from '~/core/servers/pairingHooks';
import { useStatesForNotices } from '~/core/sessions/reads/states';
import { useNotices } from '~/core/sessions/seen/noticeList';
import { useTranslate } from '~/i18n/runtime';
import { useMediaQuery } from '~/lib/dom/layout';
import { afterVisible } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { Key } from '~/shell/ui/Key';
import { LateNewsToast } from './LateNewsToast';
import { NoticeFrame, noticesDrag, noticesEdge } from './NoticeFrame';
import { NoticeToast } from './NoticeToast';
import { SongToast, useSongNews } from './SongToast';
import { linesByRank } from './stackLines';

const mostLines = 3;
/** More than one line would leave little to read there. */
const lowWindow = '(height < 640px)';

interface NoticeStackProps {
  /** Whether it shows all notices. Without, only those of release notes and, on Home, of reminders. */
  replies?: boolean;
}

/**
 * The stack of in-app notices: what the open page doesn't list, what people write, and how things went that were left. The
 * last line says how many more there are.
 */
export function NoticeStack({ replies = true }: NoticeStackProps) {
  const t = useTranslate();
  const [isPaired, isDemo] = [usePaired(), useDemoMode()];
  useStatesForNotices(isPaired && !isDemo);
  useEffect(startNoticeSources, []);
  useEffect(startCutOffNews, []);
  const { pathname } = useLocation();
  const listed = useListedThreads();
  const notices = useNotices().filter(({ kind, session }) => {
    if (kind === 'news') return true;
    // Home lists neither chats with people nor those of agents at rest.
    if (!replies) return kind === 'back' && pathname === '/';
    // What people write is told there, too: the list may be a minute old, and their row far down.
    return kind === 'person' || !listed.includes(session);
  });
  const allLate = useStore(lateNews);
  const late = allLate.filter((news) => !isShownAt(pathname, news));
  // biome-ignore lint/correctness/useExhaustiveDependencies: news may come while the user is there
  useEffect(() => afterVisible(0, () => dropNewsShownAt(pathname)), [pathname, allLate]);
  const [song, showSong] = useSongNews();

  const isLow = useMediaQuery(lowWindow);
  /** The page on which the user has asked for all of them. */
  const [unfoldedAt, setUnfoldedAt] = useState<string>();
  const lines = linesByRank(notices, late, song);
  const shown = unfoldedAt === pathname ? lines : lines.slice(0, isLow ? 1 : mostLines);
  const hidden = lines.length - shown.length;

  const more = hidden > 0 && (
    <Key look="icon" aria-label={t('places.more', { count: hidden })} onClick={() => setUnfoldedAt(pathname)}>
      +{hidden}
    </Key>
  );
  return (
    <NoticeFrame shown={lines.length > 0} edge={useStore(noticesEdge)} drag={useStore(noticesDrag)}>
      <SortedKeys>
        {shown.map(({ notice, news, song: text = '' }, at) => {
          const rest: ReactNode = at === shown.length - 1 && more;
          if (notice) return <NoticeToast key={`notice ${notice.id}`} notice={notice} more={rest} />;
          if (news) return <LateNewsToast key={`news ${news.id}`} news={news} more={rest} />;
          return <SongToast key="song" text={text} more={rest} onClose={() => showSong()} />;
        })}
      </SortedKeys>
    </NoticeFrame>
  );
}
