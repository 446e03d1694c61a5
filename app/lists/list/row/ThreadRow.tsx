/*
 * Draws one conversation, or all rooms of one person, as a list row that can be tapped, held,
 * swiped and ticked. useRowContent works out what the row shows, and ThreadRow passes it on to the
 * marks, the swipe hint and the actions. useRowGestures calls back with the input: a tap follows
 * the link, ticks the row or opens a bubble, a hold opens the menu or ticks, and a swipe runs one
 * of the ListActions. The selection in those actions switches the row into ticking, and while it
 * is on, swipes and bubbles are off.
 */
import { Archive, ArchiveRestore, Check, ChevronDown, Mail, MailOpen } from 'lucide-react';
import { type KeyboardEvent, type MouseEvent, memo } from 'react';
import { Link, useNavigate } from 'react-router';
import { isNative } from '~/core/device/bridge';
import type { SessionRow } from '~/core/model/sessionRow';
import { openBubble } from '~/core/native/notify/bubbles';
import { threadPath } from '~/core/net/links/threadLinks';
import { isOnPhoneOnly } from '~/core/phone/sync/phoneOnly';
import { useUnheardCount, useUnheardUncounted } from '~/core/sessions/reads/unheard';
import { isRoom, personIdOf, wholeTitle } from '~/core/sessions/rows/rowKinds';
import { longestUnread } from '~/core/sessions/rows/rowTests';
import { seenVersion } from '~/core/sessions/seen/seen';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import { isOnOtherServer, isTicked, type ListActions } from '~/lists/list/actions/ListActions';
import type { PersonRooms } from '~/sessions/chats/people';
import { isArchived } from '~/sessions/menu/threadActions';
import { OpenMark } from '~/sessions/OpenMark';
import { useOpenMark } from '~/sessions/openMarks';
import { opensInBubbleByDefault } from '~/shell/bubble/byDefault';
import { ContactAvatar } from '~/shell/controls/avatar/ContactAvatar';
import { LatestMessage, toggleLatest, useLatestOpen } from './LatestMessage';
import { PlayingKey, UnreadPlayKey } from './playKeys';
import { RowDetails, RowMarks } from './RowDetails';
import { Age, StateBadge, StateDot } from './stateMarks';
import { useRowGestures } from './useRowGestures';
import './threadRow.css';

/** What a row shows, for itself or for all rooms of a person. */
function useRowContent(row: SessionRow, person?: PersonRooms) {
  const t = useTranslate();
  const { session } = row;
  // Without a person the row stands for itself, so the code below can treat both cases as a list
  // of rooms.
  const rooms = person?.rooms ?? [row];
  // One room that is not sealed is enough for a person's row to show its name and recap.
  const sealed = rooms.every((room) => room.sealed);
  // Both this and the unread room are read through seenVersion, so that they are worked out anew
  // when it changes. The row object can stay the same then, and the memoised row would not redraw
  // for it.
  const archived = useStore(seenVersion, () => isArchived(row));
  // The room found here is also the one that a tap opens, so the row leads to unread text first,
  // and to its own session when there is none.
  const unreadRoom = useStore(seenVersion, () => longestUnread(row, rooms));
  const unread = unreadRoom !== undefined;
  const unheardCount = useUnheardCount(session);
  const uncounted = useUnheardUncounted();
  // An empty title falls back to the first eight characters of the session: 'abcdef123456' is
  // shown as 'abcdef12'.
  const ownTitle = wholeTitle(row) || session.slice(0, 8);
  // Sealed is tested first, so neither the person's name nor the row's own title is used for a
  // sealed row.
  const title = sealed ? t('threads.sealedTitle') : person?.name || ownTitle;
  return {
    rooms,
    sealed,
    live: row.live === true,
    archived,
    unread,
    /** Where the servers don't count unheard replies, unread stands in. */
    unheard: unheardCount === undefined ? uncounted && unread : unheardCount > 0,
    title,
    /** The chat that a tap opens. */
    room: unreadRoom ?? row,
    /** What the thread page calls it until it has loaded. */
    pageTitle: person && !sealed ? unreadRoom?.title || ownTitle : title,
    recap: sealed ? '' : (row.recap?.text?.trim() ?? ''),
  };
}

/**
 * Derived from the hook, so a field added there reaches SwipeHint without a second declaration.
 */
type RowContent = ReturnType<typeof useRowContent>;

/** How a list draws all of its rows. */
export interface RowOptions {
  markArchived: boolean;
  markDone: boolean;
  hideProject: boolean;
  compact: boolean;
}

interface ThreadRowProps extends RowOptions {
  row: SessionRow;
  /** Given when the row stands for all rooms of one person. */
  person?: PersonRooms;
  state?: string;
  actions: ListActions;
}

interface SwipeHintProps {
  shift: number;
  /** Letting go now runs the action. */
  armed: boolean;
  content: RowContent;
}

/** What a swipe is about to do, shown under the row. */
function SwipeHint({ shift, armed, content: { archived, unread, unheard } }: SwipeHintProps) {
  const t = useTranslate();
  // The sign of the shift tells the side: -40 uncovers the archive hint, 40 the read hint.
  // ThreadRow leaves the hint out at 0, so that case needs no answer here.
  if (shift < 0) {
    return (
      <div className={classNames('swipe-under left', armed && 'armed')}>
        {t(archived ? 'thread.actionUnarchive' : 'thread.actionArchive')}
        {archived ? <ArchiveRestore size="1.3em" aria-hidden /> : <Archive size="1.3em" aria-hidden />}
      </div>
    );
  }
  return (
    <div className={classNames('swipe-under', armed && 'armed')} data-testid="swipe-read-under">
      {unread || unheard ? <MailOpen size="1.3em" aria-hidden /> : <Mail size="1.3em" aria-hidden />}
      {t(unread || unheard ? 'thread.read.markRead' : 'thread.actionMarkUnread')}
    </div>
  );
}

/** One conversation in a list. Memoised, so that a change of one conversation redraws one row. */
export const ThreadRow = memo(function ThreadRow(props: ThreadRowProps) {
  const { row, person, state, actions, markArchived, markDone, hideProject, compact } = props;
  const { session } = row;
  const t = useTranslate();
  const navigate = useNavigate();
  const content = useRowContent(row, person);
  const { rooms, room, sealed, live, archived, unread, unheard, title, pageTitle, recap } = content;
  // The open state is kept by session, but without a recap there is nothing to unfold. A sealed
  // row has an empty recap, so it stays closed even if it was opened before.
  const open = useLatestOpen(session) && recap !== '';
  const openMark = useOpenMark(session);
  // Undefined while nothing is being selected, else true or false for this row. That is why
  // selecting compares with undefined: false means that selection is on and this row is not
  // ticked.
  const selected = useStore(actions.selection, (ticked) => ticked && isTicked(ticked, rooms));
  const selecting = selected !== undefined;
  const target = { row, rooms, title };
  const path = threadPath(room.session);
  const pageState = { title: pageTitle };

  async function openAsBubble() {
    // Any answer but 'ok' falls back to the page, so the tap still leads to the conversation.
    if ((await openBubble(room.session, pageTitle, isRoom(row))) !== 'ok') navigate(path, { state: pageState });
  }

  function onTap(event: MouseEvent) {
    const floats = isNative() && !sealed && opensInBubbleByDefault(isRoom(row)) && !isOnOtherServer(room);
    // A plain tap is left to the link, which navigates by itself. Past this line the default must
    // be prevented, or the page would open on top of the tick or the bubble.
    if (!selecting && !floats) return;
    event.preventDefault();
    // A click made with the keyboard has a detail of 0, one made with the mouse 1 or more, and
    // toggle is told which it was.
    if (selecting) actions.toggle(rooms, event.detail === 0);
    else void openAsBubble();
  }

  function tickBySpace(event: KeyboardEvent) {
    // A link reacts to Enter but not to Space, while a checkbox is expected to tick by Space.
    // Preventing the default also keeps the page from scrolling.
    if (event.key !== ' ') return;
    event.preventDefault();
    actions.toggle(rooms, true);
  }

  const isKept = !isOnPhoneOnly(session);
  // Being live rules out archiving but not bringing back: for a kept row outside selection, live
  // and not archived gives false, live and archived gives true.
  const canArchive = !selecting && isKept && (archived || !live);
  // A row that is on the phone only can be marked one way: the swipe is offered while it is unread
  // and gone once it is read.
  const canMark = !selecting && !sealed && (isKept || unread);
  const swipes = {
    left: canArchive ? () => void actions.runOnRow(archived ? 'unarchive' : 'archive', target) : undefined,
    right: canMark ? () => void actions.swipeRead(target, { unread, unheard }) : undefined,
  };
  const { shift, dragging, isSwipeComplete, handlers } = useRowGestures({
    onTap,
    // During selection a hold ticks just as a tap does, and the menu stays shut.
    onLongPress: (fromKeyboard) => (selecting ? actions.toggle(rooms, fromKeyboard) : actions.openMenu(target)),
    swipes,
  });
  const expandLabel = t(open ? 'threads.rowHideLatest' : 'threads.rowShowLatest');

  return (
    <li className={classNames('list-row', (swipes.left || swipes.right) && 'swipeable', open && 'open')}>
      {shift !== 0 && <SwipeHint shift={shift} armed={isSwipeComplete} content={content} />}
      <div className={classNames('row-body', dragging && 'dragging')} style={shift ? { translate: shift } : undefined}>
        <Link
          className={classNames('thread-row', unread && 'unread', selected && 'selected')}
          to={path}
          state={pageState}
          draggable={false}
          {...(selecting && { role: 'checkbox', 'aria-checked': selected, onKeyDown: tickBySpace })}
          {...handlers}
        >
          <span className="row-lead">
            {selecting && <span className="row-tick">{selected && <Check size="1em" aria-hidden />}</span>}
            {!selecting && isRoom(row) && (
              <ContactAvatar id={personIdOf(row) || session} name={title} picture={row.avatar} session={session} />
            )}
            {!selecting && !isRoom(row) && <StateDot live={live} state={state} />}
          </span>
          <span className={classNames('title', open && 'whole')}>{title}</span>
          <span className="row-end" inert={selecting}>
            {unheard && <UnreadPlayKey session={session} onFailed={actions.playFailed} />}
            {!unheard && unread && <span className="unread-dot" role="img" aria-label={t('threads.newReply')} />}
            {!sealed && <OpenMark mark={openMark} />}
            <PlayingKey session={session} />
            {!live && row.at ? <Age at={row.at} session={row.session} /> : null}
          </span>
          <span className="row-under">
            {!compact && <RowDetails row={row} rooms={rooms} hideProject={hideProject} />}
            <RowMarks
              row={row}
              rooms={rooms}
              sealed={sealed}
              markArchived={markArchived && archived}
              markDone={markDone}
            >
              {live && <StateBadge session={session} state={state} />}
            </RowMarks>
          </span>
        </Link>
        {recap && (
          <button
            type="button"
            className="row-expand"
            title={expandLabel}
            aria-label={expandLabel}
            aria-expanded={open}
            onClick={() => toggleLatest(session)}
          >
            <ChevronDown size="1.1em" aria-hidden />
          </button>
        )}
        {open && <LatestMessage key={recap} row={row} recap={recap} />}
      </div>
    </li>
  );
});
