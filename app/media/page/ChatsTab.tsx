import { RecentReplies } from '~/speech/sheet/lists/RecentReplies';
import { UpNextList } from '~/speech/sheet/lists/UpNextLists';

/** The replies that wait to be read aloud, and those that were. */
export const ChatsTab = () => (
  <div className="media-chats" data-testid="media-chats">
    <UpNextList />
    <RecentReplies />
  </div>
);
