import { addMediaLink } from '~/core/api/media/mediaLinks';
import { captureToOrg } from '~/core/api/organiser/org';
import { playSharedText, readPage, readText } from '~/core/api/speech/speech';
import { mergeShares } from '~/core/files/sharedWords';
import { errorText } from '~/core/model/apiError';
import { joinSharedFiles } from '~/core/model/sharedFiles';
import { isSignedInTo, readSitePage, signInToSite, siteHost } from '~/core/native/sites/readIt';
import { serviceServer, serviceServerFor } from '~/core/net/routing/serviceServers';
import { shortQuote } from '~/core/notices/lateNews';
import { tellLate } from '~/core/notices/newsList';
import { currentServerBase } from '~/core/servers/serverBase';
import { documentPage } from '~/files/chips/openSessionPath';
import { translate } from '~/i18n/runtime';
import { sleep } from '~/lib/time';
import { readAloud } from '~/speech/listen/readAloud';
import { makeDocument } from './makeDocument';
import { notifyFailed, say, sendFiles } from './sendFiles';
import { dropAccepted, dropFiles, filesOf, itemsOnTheirWay, sharedPage } from './sharedItems';

/** How an action has ended. */
interface ShareResult {
  /** Shows in place of the actions. */
  note?: string;
  /** The note doesn't say what it is about. */
  nameless?: boolean;
  /** The page that follows. `offer` is for whoever has gone on with something else. */
  way?: { path: string; state?: unknown; offer: string };
  /** Called when that page has opened by itself. */
  onOpen?: () => void;
}

/** Does something with what is on its way, and takes it off the page once a server has accepted it. */
export type ShareAction = () => Promise<ShareResult>;

const longestPageMs = 60_000;

async function loadPage(link: string): Promise<unknown> {
  const tooLate = sleep(longestPageMs).then(() => {
    throw new Error(translate('settings.couldNotReach', { server: siteHost(link) }));
  });
  return Promise.race([readSitePage(link), tooLate]);
}

function startReading(doc: string, server: string, path: string): void {
  readAloud(doc, server).catch((error) => {
    const text = translate('common.labelled', { label: translate('org.listen'), value: errorText(error) });
    tellLate({ text, failed: true, path });
  });
}

/** Has the server make a document of the shared words, or of the page that they link to, and reads it aloud. */
export const readIt =
  (server: string, phoneLoadsPages: boolean): ShareAction =>
  async () => {
    const items = itemsOnTheirWay();
    const { text } = mergeShares(items);
    const page = sharedPage(items);
    const onPhone = page && isSignedInTo(page.link) ? 'first' : 'second';
    const doc = await makeDocument(
      {
        text: page?.link ?? text,
        title: page?.title ?? '',
        isLink: page !== undefined,
        onPhone: page && phoneLoadsPages ? onPhone : 'never',
      },
      {
        readText: (words, title) => readText(words, title, server),
        readPage: (loaded) => readPage(loaded, server),
        loadPage,
        say: (status) => say(translate(status)),
      },
    );
    dropAccepted();
    const path = documentPage(doc, server);
    const value = page ? page.title || siteHost(page.link) : shortQuote(text);
    const offer = translate('common.labelled', { label: translate('share.readIt'), value });
    return { way: { path, offer }, onOpen: () => startReading(doc, server, path) };
  };

/** Lets the user sign in to the site of a shared page, and then reads that. */
export const signInAndRead =
  (link: string, server: string): ShareAction =>
  async () => {
    await signInToSite(link, translate('share.signInDone'));
    return readIt(server, true)();
  };

/** Uploads the shared files, and makes one entry of them and the words. */
export const fileInInbox: ShareAction = async () => {
  // The files have to be where the entry is.
  const server = serviceServerFor('/org', 'chosen') ?? currentServerBase();
  const action = translate('share.organiserInbox');
  const paths = await sendFiles(server, action);
  const items = itemsOnTheirWay();
  if (!items.length) return {};
  say(translate('share.capturing'));
  const names = filesOf(items).map(({ name }) => name);
  const words = mergeShares(items).text || translate('share.sharedNames', { names: names.join(', ') });
  try {
    await captureToOrg(joinSharedFiles(words, paths), 'todo', { server });
  } catch (error) {
    const heading = translate('share.upload.notFiled', { name: names[0] ?? shortQuote(words) });
    notifyFailed(action, heading);
    throw new Error(translate('common.labelled', { label: heading, value: errorText(error) }), { cause: error });
  }
  dropAccepted();
  return { note: translate('share.inInbox'), nameless: true };
};

/** Uploads the shared files. Words that came with them stay. */
export const keepFiles =
  (server: string): ShareAction =>
  async () => {
    const count = filesOf(itemsOnTheirWay()).length;
    const paths = await sendFiles(server, translate('share.justKeep', { count }));
    dropFiles(filesOf(itemsOnTheirWay()).map(({ path }) => path));
    return paths.length ? { note: translate('share.keptOnHost', { paths: paths.join(', ') }) } : {};
  };

/** Has the server's player play what a link leads to. */
export const playIt: ShareAction = async () => {
  say(translate('share.sendingToMedia'));
  const items = itemsOnTheirWay();
  await playSharedText(mergeShares(items).text, serviceServer('/music'));
  dropAccepted();
  const what = items[0]?.subject.trim() || translate('share.theLink');
  return { way: { path: '/media', state: { tab: 'now' }, offer: translate('share.playing', { what }) } };
};

/** Adds a link to a list of the media page, which has that name there. `part` is where it shows in the list. */
export const addToList =
  (url: string, to: string, tab: string, part?: string): ShareAction =>
  async () => {
    say(translate('share.addingTo', { tab }));
    const { title, show } = await addMediaLink({ url, to });
    dropAccepted();
    const note = translate('share.addedTo', { title: title || translate('share.theLink'), tab });
    return { note, way: show && { path: '/media', state: { tab: show.tab, list: part }, offer: note } };
  };
