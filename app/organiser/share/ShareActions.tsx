/*
 * Lists what can be done with shared items, offering only the rows that fit them: one link, some
 * text, a page behind a sign-in, or files. The rows for a new chat and a thread hand everything to
 * shareInto. The others go through start under a name, and that name leads the running job's
 * status and the last failure back to the row that was pressed. Two rows therefore must not share
 * a name.
 */
import {
  HardDrive,
  Headphones,
  Inbox,
  ListPlus,
  LogIn,
  type LucideIcon,
  MessagesSquare,
  Play,
  Plus,
} from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { writtenPieces } from '~/conversation/text/markedText';
import { fetchMediaLinkTabs } from '~/core/api/media/mediaLinks';
import { mergeShares, sharedWords } from '~/core/files/sharedWords';
import { type SharedItem, shareJob } from '~/core/native/files/shareIn';
import { readItAvailable, siteHost } from '~/core/native/sites/readIt';
import { isWebAddress } from '~/core/native/webAddress';
import { useFeature } from '~/core/net/features/featureHooks';
import { threadPath } from '~/core/net/links/threadLinks';
import { usePageServer } from '~/core/net/pageServer';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { own } from '~/lib/data/records';
import { useStore } from '~/lib/store';
import { WaitingContext } from '~/shell/ui/Button';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { addToList, fileInInbox, keepFiles, playIt, readIt, type ShareAction, signInAndRead } from './actions';
import { NeedsSignIn } from './makeDocument';
import { ShareThreadList } from './ShareThreadList';
import { FailedFile } from './sendFiles';
import { sharedPage } from './sharedItems';
import type { useShareAction } from './useShareAction';

/**
 * Pieces that are no link, or whose target is no web address, drop out through the empty array.
 * Repeats are not merged, so an address that comes back as two pieces counts as two links.
 */
const writtenLinks = (text: string) =>
  writtenPieces(text).flatMap((piece) => (piece.as === 'link' && isWebAddress(piece.target) ? piece.target : []));

/** The lists of the media page that may take links, with the part of each in which those show. */
const linkLists: Record<string, { name: TextKey; part?: string }> = {
  music: { name: 'media.kindMusic', part: 'albums' },
  podcast: { name: 'media.kindPodcasts', part: 'saved' },
  book: { name: 'media.kindBooks' },
  practice: { name: 'media.practice' },
  watch: { name: 'media.watch' },
};

interface ActionRowProps {
  Icon: LucideIcon;
  label: string;
  onClick: () => void;
  expanded?: boolean;
  /** What the action does right now. */
  status?: string;
  failure?: string;
  /**
   * The retry key needs both this and a failure; without a handler the failure shows alone.
   */
  onRetry?: () => void;
  children?: ReactNode;
}

function ActionRow({ Icon, label, onClick, expanded, status, failure, onRetry, children }: ActionRowProps) {
  const t = useTranslate();
  return (
    <ListRow icon={<Icon aria-hidden />} label={label} expanded={expanded} onClick={onClick}>
      {status && <Note>{status}</Note>}
      {failure && <Note failed>{failure}</Note>}
      {failure && onRetry && <Key onClick={onRetry}>{t('common.retry')}</Key>}
      {children}
    </ListRow>
  );
}

interface ShareActionsProps extends Pick<ReturnType<typeof useShareAction>, 'last' | 'error'> {
  items: SharedItem[];
  /** Takes all of it, unless only some is named. */
  start: (name: string, action: ShareAction, items?: SharedItem[]) => void;
  /**
   * Goes to the inbox row only; a row without it is tried again by pressing the row itself.
   */
  retry: () => void;
  /** Puts it all into a text box, and opens that. */
  shareInto: (draftKey: string, title: string, address: string) => void;
}

/** What can be done with what was shared. */
export function ShareActions({ items, shareInto, start, retry, last, error }: ShareActionsProps) {
  const t = useTranslate();
  const server = usePageServer();
  // Null while nothing runs. The store is shared, so the status shows whichever component began
  // the job.
  const job = useStore(shareJob);
  const [picking, setPicking] = useState(false);
  /** The page that was found to need a sign-in. */
  const [closedPage, setClosedPage] = useState('');
  const canRead = useFeature('read', server);
  // Takes both the server's feature and the app's own ability; the result is passed on to readIt
  // and does not decide whether its row shows.
  const phoneLoadsPages = useFeature('read_page', server) && readItAvailable();

  const { text, files } = mergeShares(items);
  const count = files.length;
  // Files rule out links: with a file among the items, the rows for playing and adding to a list
  // stay away even if the text holds an address.
  const links = count ? [] : writtenLinks(text);
  // Exactly one link, or none at all: with two it would be unclear which to play, so those rows
  // are left out and no lists are asked for.
  const link = links.length === 1 ? links[0] : undefined;
  // Each item is tested by itself, so that playing or adding takes only the items that hold the
  // link. Of a link and a separate remark, the remark is left out.
  const withLink = items.filter((item) => writtenLinks(sharedWords(item)).length > 0);
  const lists = useLoad(link ?? null, fetchMediaLinkTabs);
  const page = sharedPage(items)?.link ?? '';
  // Set while rendering, which React allows as long as a condition ends it: on the next pass
  // closedPage equals page. Keeping the page in state lets the sign-in row stay when another
  // action replaces the error, and a different page does not inherit it.
  if (error instanceof NeedsSignIn && closedPage !== page) setClosedPage(page);

  // Builds the props that tie a row to its action. While a job called "inbox" runs, only the row
  // made with that name gets its status; a failure likewise shows only where last is the same
  // name.
  const action = (name: string, run: ShareAction, taken?: SharedItem[]) => ({
    onClick: () => start(name, run, taken),
    status: job?.action === name ? job.status : undefined,
    // The row of a file says by itself that it has failed.
    failure: last === name && !(error instanceof FailedFile) ? error?.message : undefined,
  });
  return (
    <WaitingContext value={job !== null}>
      <Section>
        <List>
          <ActionRow
            Icon={Plus}
            label={t('share.newChat')}
            onClick={() => shareInto(newChatDraftKey, t('share.newChat'), '/new')}
          />
          <ActionRow
            Icon={MessagesSquare}
            label={t('share.intoThread')}
            expanded={picking}
            onClick={() => setPicking(!picking)}
          >
            {picking && (
              <ShareThreadList onPick={({ session, title }) => shareInto(session, title, threadPath(session))} />
            )}
          </ActionRow>
          <ActionRow Icon={Inbox} label={t('share.organiserInbox')} onRetry={retry} {...action('inbox', fileInInbox)} />
          {link && <ActionRow Icon={Play} label={t('share.playIt')} {...action('play', playIt, withLink)} />}
          {link &&
            lists.data?.to.map((to) => {
              const known = own(linkLists, to);
              // A list that linkLists does not describe has no label to show, so it gets no row.
              if (!known) return null;
              // The translated name serves twice: in the row's label and as an argument to
              // addToList.
              const tab = t(known.name);
              return (
                <ActionRow
                  key={to}
                  Icon={ListPlus}
                  label={t('share.addTo', { tab })}
                  {...action(`add to ${to}`, addToList(link, to, tab, known.part), withLink)}
                />
              );
            })}
          {canRead && text && !count && (
            <ActionRow
              Icon={Headphones}
              label={t('share.readIt')}
              {...action('read', readIt(server, phoneLoadsPages))}
            />
          )}
          {page && (closedPage === page || job?.action === 'sign in') && (
            <ActionRow
              Icon={LogIn}
              label={t('share.signInTo', { site: siteHost(page) })}
              {...action('sign in', signInAndRead(page, server))}
            />
          )}
          {count > 0 && (
            <ActionRow Icon={HardDrive} label={t('share.justKeep', { count })} {...action('keep', keepFiles(server))} />
          )}
        </List>
      </Section>
      <Unanswered loads={[lists]} />
    </WaitingContext>
  );
}
