import * as v from 'valibot';
import { type LibraryItem, libraryItem } from '~/core/api/media/mediaLibrary';
import { addMediaLink, downloadMediaLink, removeMediaLink } from '~/core/api/media/mediaLinks';
import { playOnSpotify } from '~/core/api/media/music';
import { ApiError, errorText } from '~/core/model/apiError';
import { type TextKey, translate } from '~/i18n/runtime';
import { toError } from '~/lib/async/toError';
import { type Id, id, list, text } from '~/lib/data/fields';
import { afterVisible } from '~/lib/dom/visibility';
import { createStore } from '~/lib/store';

const noteMs = 10_000;
const linkPrefix = 'podcast-link:';

const podcastLinkId = ({ link, id }: LibraryItem) => [link, String(id)].find((text) => text.startsWith(linkPrefix));

/** A saved link of which the server could keep a copy. The link of a feed's episode is not downloaded from here. */
export const isUndownloadedLink = (item: LibraryItem) =>
  item.downloaded === false && podcastLinkId(item)?.startsWith(`${linkPrefix}ep-`) === false;

/** Explains the keys of the sheet that manages a saved link or an album. */
export function manageHint(item: LibraryItem, list: string): TextKey {
  if (list === 'albums') return 'media.albumRemoveHint';
  if (item.downloaded) return 'media.linkClearHint';
  return isUndownloadedLink(item) ? 'media.linkDownloadHint' : 'media.linkRemoveHint';
}

const spotifyRefusal = v.object({ code: text, devices: list(v.object({ id, name: text })) });

export type SpotifyDevice = { id: Id; name: string };

type SavedSheet =
  | { name: 'manage'; item: LibraryItem }
  | { name: 'devices'; item: LibraryItem; devices: SpotifyDevice[] }
  | { name: 'spotifyClosed'; item: LibraryItem };

interface Deps {
  /** Returns a function that shows a list, unless the user has gone on to something else by then. */
  chooseLater(list: string): () => void;
  /** Loads the list again. */
  reloadList(): void;
  /** Shows a change of a list's items while it is sent, and until the list has it. By default it is the one that shows. */
  changeList(
    change: (items: LibraryItem[]) => LibraryItem[],
    send: () => Promise<unknown>,
    list?: string,
  ): Promise<unknown>;
  /** Polls the player at once, so that a new download shows. */
  refreshPlayer(): void;
  /** Begins a change. What it returns tells of a failure if the list has gone by then. */
  begin(tried: string): (failure: Error) => void;
}

/** What the user can do with saved links and albums. Each action reports in one note. */
export class SavedItems {
  readonly note = createStore<{ text: string; failed?: boolean } | undefined>(undefined);
  readonly sheet = createStore<SavedSheet | undefined>(undefined);

  constructor(private readonly deps: Deps) {}

  readonly openManage = (item: LibraryItem) => this.sheet.set({ name: 'manage', item });
  readonly closeSheet = () => this.sheet.set(undefined);

  /** Saves a link as a podcast. Resolves to whether that worked. */
  add(url: string): Promise<boolean> {
    const showSaved = this.deps.chooseLater('saved');
    return this.report(url, async () => {
      const { title, fetching } = await addMediaLink({ url, to: 'podcast' });
      const added = v.parse(libraryItem, { kind: 'podcast', uri: url, title: title || url });
      const isAdded = (item: LibraryItem) => item.uri === url || item.title === added.title;
      showSaved();
      void this.deps.changeList(
        (items) => (items.some(isAdded) ? items : [added, ...items]),
        async () => {},
        'saved',
      );
      this.deps.reloadList();
      return translate(fetching ? 'media.podAddedFetching' : 'media.practiceAdded', { title: title || url });
    });
  }

  /** Takes an item off its list, or with `keepLink` only its file off the server. */
  remove({ id, title }: LibraryItem, { keepLink = false } = {}): Promise<boolean> {
    return this.report(title, async () => {
      const change = (items: LibraryItem[]) =>
        keepLink
          ? items.map((item) => (item.id === id ? { ...item, downloaded: false } : item))
          : items.filter((item) => item.id !== id);
      await this.deps.changeList(change, () => removeMediaLink({ id: String(id), keep_link: keepLink || undefined }));
      this.deps.reloadList();
      return translate(keepLink ? 'media.linkCleared' : 'media.linkRemoved', { title });
    });
  }

  /** Starts a link's download, and leaves it to the caller to tell how that went. */
  async downloadLink(item: LibraryItem) {
    const answer = await downloadMediaLink(podcastLinkId(item) ?? String(item.id));
    if (answer.fetching) this.deps.refreshPlayer();
    if (answer.downloaded) this.deps.reloadList();
    return answer;
  }

  download(item: LibraryItem): Promise<boolean> {
    const title = item.title || item.uri;
    return this.report(
      title,
      async () => {
        const { fetching, downloaded } = await this.downloadLink(item);
        if (fetching) return translate('media.linkDownloading', { title });
        return translate(downloaded ? 'media.linkAlreadyDownloaded' : 'media.linkDownloadNotStarted', { title });
      },
      (failure) => translate('media.aboutDownloadFailed', { error: errorText(failure) }),
    );
  }

  playOnSpotify(item: LibraryItem, device?: Id): Promise<boolean> {
    return this.report(
      undefined,
      async () => {
        const answer = await playOnSpotify(item.uri, device);
        return translate('media.spotifyPlaying', { device: answer.device || 'Spotify' });
      },
      (failure) => {
        const { code, devices } = v.parse(spotifyRefusal, failure instanceof ApiError ? failure.payload : {});
        if (code === 'choose') this.sheet.set({ name: 'devices', item, devices });
        else if (code === 'no_device') this.sheet.set({ name: 'spotifyClosed', item });
        else return errorText(failure);
        return undefined;
      },
    );
  }

  /**
   * Closes the sheet, runs a job, and notes the text that it resolves to, or that of its failure. `tried` names a change,
   * of whose failure the user is told after they have left the list, too; what only plays has none.
   */
  private async report(
    tried: string | undefined,
    job: () => Promise<string>,
    failureText: (failure: unknown) => string | undefined = errorText,
  ) {
    this.closeSheet();
    this.note.set(undefined);
    const tellLate = tried ? this.deps.begin(tried) : undefined;
    try {
      const note = { text: await job() };
      // Another action may have failed meanwhile, which matters more.
      if (!this.note.get()?.failed) this.note.set(note);
      // "Downloading…" would otherwise stand there after the download.
      afterVisible(noteMs, () => this.note.get() === note && this.note.set(undefined));
      return true;
    } catch (failure) {
      const text = failureText(failure);
      if (text) this.note.set({ text, failed: true });
      tellLate?.(toError(failure));
      return false;
    }
  }
}
