// Reminders that come due and messages from people raise notices by themselves.
import '~/core/notices/raise';
import { useNotices } from '~/core/notices/noticeList';
import { NoticeFrame } from './NoticeFrame';
import { NoticeToast } from './NoticeToast';
import { SongToast } from './SongToast';
import { useSongNews } from './useSongNews';

/** What calls the user while they look at something else. Without `replies` only release notes do. */
export function NoticeStack({ replies = true }: { replies?: boolean }) {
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
