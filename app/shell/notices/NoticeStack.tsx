import { useEffect } from 'react';
import { useNotices } from '~/core/notices/noticeList';
import { startNoticeSources } from '~/core/notices/raise';
import { NoticeFrame } from './NoticeFrame';
import { NoticeToast } from './NoticeToast';
import { SongToast, useSongNews } from './SongToast';

/** The stack of in-app notices. Without `replies` it shows only release notes. */
export function NoticeStack({ replies = true }: { replies?: boolean }) {
  useEffect(startNoticeSources, []);
  const notices = useNotices().filter(({ kind }) => replies || kind === 'news');
  const [song, showSong] = useSongNews();
  return (
    <NoticeFrame shown={notices.length > 0 || song !== undefined}>
      {notices.map((notice) => (
        <NoticeToast key={notice.id} notice={notice} />
      ))}
      {song !== undefined && <SongToast text={song} onClose={() => showSong()} />}
    </NoticeFrame>
  );
}
