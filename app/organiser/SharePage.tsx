/*
 * Shows the shares that wait in the `waitingShares` store, merged into one text and one list of
 * files, and offers places to put them. The text goes straight into the box of a draft, the files
 * through `shareQueue`, both under the same draft key; then the store is emptied and the router
 * moves to that chat. A lone web link without files can instead go to a list of the media page,
 * which the server does at once. Since each way out empties the store, a copy in component state
 * keeps the content drawn until the page goes.
 */
import { FileIcon, MessagesSquare, Plus } from 'lucide-react';
import { useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { openWhenShown } from '~/composer/composerBox';
import { writtenPieces } from '~/conversation/text/markedText';
import { addMediaLink, fetchMediaLinkTabs } from '~/core/api/media/mediaLinks';
import { shareQueue } from '~/core/files/ShareQueue';
import { mergeShares } from '~/core/files/sharedWords';
import { isLocalChat } from '~/core/model/ids';
import type { SessionRow } from '~/core/model/sessionRow';
import { baseName } from '~/core/model/sharedFiles';
import { waitingShares } from '~/core/native/files/shareIn';
import { isWebAddress } from '~/core/native/webAddress';
import { threadPath } from '~/core/net/links/threadLinks';
import { boxOf } from '~/core/sessions/drafts/box';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import type { PickEntry } from '~/core/sessions/drafts/picker';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { own } from '~/lib/data/records';
import { useStore } from '~/lib/store';
import { ThreadPickBar } from '~/sessions/sheets/ThreadPickBar';
import { usePickList } from '~/sessions/sheets/usePickList';
import { SubPage } from '~/shell/nav/SubPage';
import { useFollow } from '~/shell/notices/useFollow';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import './share.css';

/**
 * Decides which rows the thread picker offers: sealed threads and local chats are left out.
 */
const hasComposer = ({ session, sealed }: SessionRow) => !sealed && !isLocalChat(session);

/** The threads that something can be shared into. */
function ShareThreadList({ onPick }: { onPick: (thread: PickEntry) => void }) {
  const t = useTranslate();
  const { shown, filter, showMore, load, bar } = usePickList(hasComposer);
  return (
    <>
      <ThreadPickBar placeholder={t('share.findThread')} {...bar} />
      <LoadState of={load} empty={shown.length === 0 && t('threads.emptyNone')} typed={bar.query} filtered={filter} />
      <List testId="share-threads">
        {shown.map((thread) => (
          <ListRow key={thread.session} label={thread.title} hint={thread.detail} onClick={() => onPick(thread)} />
        ))}
      </List>
      {showMore && (
        <Key look="link" onClick={showMore}>
          {t('threads.showMore')}
        </Key>
      )}
    </>
  );
}

/**
 * Gives the targets in order, with duplicates kept; a link that is not a web address adds nothing.
 * The caller counts the result, so text with two links gives a length of 2 and no media keys.
 */
const writtenLinks = (text: string) =>
  writtenPieces(text).flatMap((piece) => (piece.as === 'link' && isWebAddress(piece.target) ? piece.target : []));

/** The lists of the media page that may take links, with the part of each in which those show. */
const linkLists: Record<string, { name: TextKey; list?: string }> = {
  music: { name: 'media.kindMusic', list: 'albums' },
  podcast: { name: 'media.kindPodcasts', list: 'saved' },
  book: { name: 'media.kindBooks' },
  practice: { name: 'media.practice' },
  watch: { name: 'media.watch' },
};

/** A key for each list of the media page to which the server can add a shared link. */
function AddLinkKeys({ link, onAdded }: { link: string; onAdded: () => void }) {
  const t = useTranslate();
  const follow = useFollow();
  const adding = useAction();
  const load = useLoad(link, fetchMediaLinkTabs);
  // The action runs under the name of its list, so only the key that was pressed shows as busy
  // while the others wait.
  const add = (to: string, tab: string, list?: string) =>
    adding.run(
      to,
      async () => {
        const followed = follow(link);
        const { title, show } = await addMediaLink({ url: link, to });
        const offer = t('share.addedTo', { title: title || t('share.theLink'), tab });
        // Runs only after the server has answered: a failed request throws before this, and the
        // shares stay in the store for another try.
        onAdded();
        adding.setNote(offer);
        // Without `show` the page stays and only the note tells the outcome.
        if (show) followed.goTo({ path: '/media', state: { tab: show.tab, list }, replace: true, offer });
      },
      link,
    );
  const outcome = <ActionNote of={adding} />;
  // A note means that the link was added, so the keys go and it cannot be added a second time from
  // here.
  if (adding.note) return outcome;
  return (
    <>
      <Unanswered loads={[load]} />
      {outcome}
      <KeyRow>
        {load.data?.to.map((to) => {
          // The server names the lists; one that `linkLists` lacks has no label here and gets no
          // key.
          const known = own(linkLists, to);
          if (!known) return null;
          const tab = t(known.name);
          return (
            <Key key={to} busy={adding.running === to} waits={adding.busy} onClick={() => add(to, tab, known.list)}>
              {t('share.addTo', { tab })}
            </Key>
          );
        })}
      </KeyRow>
    </>
  );
}

function SharedContent() {
  const t = useTranslate();
  const navigate = useNavigate();
  const { state } = useLocation();
  const [picking, setPicking] = useState(false);
  const waiting = useStore(waitingShares);
  /** What was put somewhere stays on screen until the next page has loaded. */
  const [taken, setTaken] = useState<typeof waiting>([]);
  // Anything in the store wins over the kept copy. With one share put away, `waiting` is empty and
  // `taken` still draws it; when a new share arrives, that one replaces it.
  const shown = waiting.length ? waiting : taken;
  /** What is in a box already. */
  const putAway = useRef<typeof waiting>(undefined);
  const share = mergeShares(shown);
  const words = share.text;
  const files = share.files.map(({ path, name, mime }) => ({ path, name: name || baseName(path), mime }));
  const unreadable = share.failed > 0 && <Note failed>{t('share.unreadable', { count: share.failed })}</Note>;
  // `unreadable` is false when nothing failed, so the plain note shows. With two failed shares and
  // nothing else, their count is told instead.
  if (!words && !files.length) return unreadable || <p className="page-note">{t('share.nothingShared')}</p>;

  // One file is enough to turn the media keys off, since only a link can be added there.
  const links = files.length > 0 ? [] : writtenLinks(words);
  const onAdded = () => {
    // Keeps the words, and with them the link, on screen. Otherwise the emptied store would
    // unmount `AddLinkKeys` together with the note it is about to show.
    setTaken(waiting);
    // `waiting` is the list as it was when the key was pressed. If A was shown and B came during
    // the request, the store goes from A and B to B alone.
    waitingShares.set((now) => now.filter((item) => !waiting.includes(item)));
  };

  const shareInto = (draftKey: string, title: string, address: string) => {
    // The next screen may take a moment to load; a second tap must not add it all again, or what came since.
    if (putAway.current === shown || waitingShares.get() !== waiting) return;
    // A ref holds at once, without waiting for a render. Once the store is empty, `shown` becomes
    // the `taken` set below, which is this same array, so the check above still stops a second
    // tap.
    putAway.current = shown;
    setTaken(shown);
    boxOf(draftKey).put({ text: words });
    void shareQueue.add(draftKey, title, files);
    // Clearing everything loses nothing: the check above made sure that the store still holds
    // exactly the list drawn here.
    waitingShares.set([]);
    // Asked for before the navigation, as the box belongs to the screen that comes next. The files
    // may still be on their way, because the queue is not awaited.
    openWhenShown(draftKey);
    // Back would otherwise lead from the page to itself.
    void (state?.from === address ? navigate(-1) : navigate(address, { replace: true, state: { title } }));
  };
  // The media keys need exactly one link. Their React key is that link, so another link starts
  // with fresh state and not with the note of the last one.
  return (
    <>
      <section className="shared-content" aria-label={t('share.whatShared')}>
        {words && <p>{words}</p>}
        {files.length > 0 && (
          <ul>
            {files.map(({ path, name }) => (
              <li key={path}>
                <FileIcon size="1.1em" aria-hidden /> {name}
              </li>
            ))}
          </ul>
        )}
      </section>
      {unreadable}
      <KeyRow>
        <Key on={picking} aria-expanded={picking} onClick={() => setPicking(!picking)}>
          <MessagesSquare size="1.1em" aria-hidden /> {t('share.intoThread')}
        </Key>
        <Key look="primary" onClick={() => shareInto(newChatDraftKey, t('share.newChat'), '/new')}>
          <Plus size="1.1em" aria-hidden /> {t('share.newChat')}
        </Key>
      </KeyRow>
      {links[0] && links.length === 1 && <AddLinkKeys key={links[0]} link={links[0]} onAdded={onAdded} />}
      {picking && <ShareThreadList onPick={({ session, title }) => shareInto(session, title, threadPath(session))} />}
    </>
  );
}

/** Shows what was shared with the app, and adds it to the draft of a new chat or of a thread. Nothing is sent. */
export function SharePage() {
  const t = useTranslate();
  return (
    <SubPage title={t('share.title')} className="share-page">
      <SharedContent />
    </SubPage>
  );
}
