/*
 * Draws one row of a library list, with its picture, title, line below, badge and extra keys.
 * `RecentRow` first works out which actions the row allows and leaves the others `undefined`,
 * which also leaves out their keys. The same set goes to the About sheet, so the sheet and the row
 * agree. Playing, radio and About run through the shared `setting`; managing, downloading and
 * Spotify run through its `saved`.
 */
import { MessageSquare } from 'lucide-react';
import { Link } from 'react-router';
import type { MediaDownload } from '~/core/api/media/music';
import { openExternal } from '~/core/native/links';
import { threadPath } from '~/core/net/links/threadLinks';
import { useKnownSession } from '~/core/sessions/rows/knownSessions';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { dotted } from '~/lib/text';
import type { useLibraryActions } from '~/media/page/mediaContext';
import type { LibraryKind } from '~/media/page/tabNames';
import { youtubeIdOf } from '~/media/player/mediaNames';
import { MediaRow } from '~/media/ui/lists/MediaRow';
import { MediaArt } from '~/media/ui/MediaArt';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { Key } from '~/shell/ui/Key';
import { RadioIcon } from '~/speech/song/songIcons';
import type { GroupField } from './model/libraryLists';
import { isKeptList } from './model/libraryLists';
import type { LibraryRow } from './model/libraryRow';
import {
  byLine,
  channelTarget,
  chapterLine,
  isPlayingRow,
  type PlayerFile,
  rowBadge,
  rowTitle,
} from './model/libraryRow';
import type { SavedItems } from './SavedItems';
import { isUndownloadedLink } from './SavedItems';

/**
 * In milliseconds: how long a title is held before the sheet that manages the item opens.
 */
const holdMs = 550;

/** What all rows of one list share. */
export interface RowSetting extends ReturnType<typeof useLibraryActions> {
  kind: LibraryKind;
  list: string;
  /**
   * Unset in a list without groups. The line below the title depends on it.
   */
  groupedBy?: GroupField;
  /** What plays, when the list is inside the player. */
  player?: PlayerFile;
  downloads: readonly MediaDownload[];
  /** In seconds. */
  now: number;
  saved: SavedItems;
}

interface RowProps {
  row: LibraryRow;
  setting: RowSetting;
}

/** The title of the thread that played a row; empty when none did. */
function useThreadTitle(session: string): string {
  // The hooks run for an empty session too, since their order must not change between renders. The
  // last line then returns the empty session itself, which callers test as "no thread".
  const t = useTranslate();
  const title = useKnownSession(session)?.title;
  return session && (title || t('media.aThread'));
}

/**
 * Inside the player the thread is plain text here, because `RecentRow` adds an icon there that
 * links to it. Elsewhere this text is the link.
 */
function SubLine({ row, setting, thread }: RowProps & { thread: string }) {
  const { kind, groupedBy, player, onChannel } = setting;
  const t = useTranslate();
  const text = dotted(byLine(row, kind, groupedBy), chapterLine(t, row));
  // False for books and episodes. Even with a channel, the text is a button only if the setting
  // has an `onChannel`.
  const channel = kind === 'music' && channelTarget(row, groupedBy);
  // A thread that was only inferred for the row gets a class of its own.
  const threadClass = classNames('library-thread', row.inferred && 'guess');
  return (
    <span className="library-sub">
      {channel && onChannel ? (
        <button
          type="button"
          aria-label={t('media.channelOpenFor', { name: channel.name })}
          data-testid="media-recent-by"
          onClick={() => onChannel(channel)}
        >
          {text}
        </button>
      ) : (
        text && <span>{text}</span>
      )}
      {thread &&
        (player ? (
          <span className={threadClass}>{thread}</span>
        ) : (
          <Link className={threadClass} to={threadPath(row.session)}>
            {thread}
          </Link>
        ))}
    </span>
  );
}

/** Leads to the service that an album came from. */
function AlbumKey({ row, setting: { saved, busy }, title }: RowProps & { title: string }) {
  // A Spotify album is played through `saved`, which notes the outcome and may open a sheet to
  // choose a device. A YouTube album only opens its link.
  const t = useTranslate();
  if (row.source === 'spotify') {
    const label = t('media.spotifyPlayRow', { title });
    return (
      <Key className="library-service" aria-label={label} waits={busy} onClick={() => saved.playOnSpotify(row)}>
        {t('media.spotifyButton')}
      </Key>
    );
  }
  // Any other source has no key, nor has a YouTube album without a link, as there would be nothing
  // to open.
  if (row.source !== 'youtube' || !row.link) return null;
  const label = t('media.youtubeOpenRow', { title });
  return (
    <Key className="library-service" aria-label={label} onClick={() => openExternal(row.link)}>
      {t('media.youtubeButton')}
    </Key>
  );
}

/** A song, a book or an episode. The row plays it, and its picture opens the About sheet. */
export function RecentRow({ row, setting }: RowProps) {
  const { kind, list, player, busy, saved, onRadio } = setting;
  const t = useTranslate();
  const title = rowTitle(row, kind);
  const thread = useThreadTitle(row.session);

  // Marks the row as on from the moment it starts, before the player names it as what plays.
  const starts = setting.isStarting(row);
  const play = () => setting.onPlay(row);
  // Radio needs all three: a setting that offers it, music, and an address with a YouTube id in
  // it.
  const radio = onRadio && kind === 'music' && youtubeIdOf(row.uri) ? () => onRadio(row) : undefined;
  const manage = isKeptList(list) ? () => saved.openManage(row) : undefined;
  // Calls `downloadLink` and not `download`: it writes no note and hands its answer back, so the
  // caller tells how it went.
  const download = isUndownloadedLink(row) ? () => saved.downloadLink(row) : undefined;
  const actions = { onPlay: play, onRadio: radio, onRemove: manage, onDownload: download };
  // The named fields come after `...row`, so the title as shown wins over the one stored in the
  // row.
  const about = () => setting.onAbout({ ...row, kind, title, thread, ...actions });
  // Called for lists without a manage sheet as well, with `manage` undefined, because a hook can't
  // be skipped.
  const hold = useLongPress(manage, { ms: holdMs, onMenu: true });

  return (
    <MediaRow
      testId="media-recent-row"
      on={starts || isPlayingRow(row, kind, setting.nowUri, player)}
      art={<MediaArt src={row.art} kind={kind} />}
      artKey={{ label: t('media.aboutRow', { title }), onClick: about }}
      title={title}
      titleKey={{ 'aria-label': t('media.playAgain', { title }), waits: busy || starts, onClick: play, ...hold }}
      sub={<SubLine row={row} setting={setting} thread={thread} />}
      badge={rowBadge(t, row, setting)}
    >
      {radio && (
        <Key look="icon" aria-label={t('media.radioFromRow', { title })} waits={busy} onClick={radio}>
          <RadioIcon size="1em" aria-hidden />
        </Key>
      )}
      {list === 'albums' && <AlbumKey row={row} setting={setting} title={title} />}
      {player && thread && (
        <Link
          className="icon"
          to={threadPath(row.session)}
          aria-label={t('speech.recentOpen', { title: thread })}
          title={t('speech.openConversation')}
          data-testid="media-recent-open"
        >
          <MessageSquare size="1em" aria-hidden />
        </Link>
      )}
    </MediaRow>
  );
}
