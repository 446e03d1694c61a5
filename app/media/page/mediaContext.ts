import { createContext, use } from 'react';
import { useFeature } from '~/core/net/features/featureHooks';
import { useStore } from '~/lib/store';
import { useMusic, usePlayer, usePlayerBusy, useUnderWay } from '~/media/player/MusicPlayer';
import type { ChannelRef } from '~/media/player/mediaNames';
import { isRadioAvailable } from '~/media/player/playback';
import type { PracticeListState } from '~/media/practice/usePracticeList';
import { useServiceServer } from '~/shell/controls/servers/serviceServer';
import type { MediaPageModel } from './MediaPageModel';

export const PageContext = createContext<MediaPageModel | null>(null);

/** The page's tabs and sheets. It keeps its identity. */
export function useMediaPage(): MediaPageModel {
  const page = use(PageContext);
  if (!page) throw new Error('useMediaPage needs the media page around it');
  return page;
}

/**
 * The text of a box, which stays for as long as its list shows. When that comes from another server, it is drawn anew, and
 * the user must not notice in the middle of a word.
 */
export function useTyped(box: string, initial = '') {
  const { typed } = useMediaPage();
  const text = useStore(typed, (all) => all[box] ?? initial);
  const setText = (next: string | ((now: string) => string)) =>
    typed.set((all) => ({ ...all, [box]: typeof next === 'string' ? next : next(all[box] ?? initial) }));
  return [text, setText] as const;
}

/** Whether the user was typing in a box with this label when the page was drawn anew. */
export const useTypesOn = (label: string) => useMediaPage().typing?.label === label;

export const PracticeContext = createContext<PracticeListState>({
  list: undefined,
  take: (change) => change,
  absent: true,
  load: { data: undefined, error: undefined, loading: false, reload: () => {} },
});

/** The practice catalogue that the page has loaded. */
export const usePracticeCatalog = () => use(PracticeContext);

/** Something that the server can play. `start` is in seconds. */
interface Playable {
  uri: string;
  kind?: string;
  start?: number;
}

/** The action that plays something, and its fields. */
const playing = ({ uri, kind, start }: Playable) =>
  [kind === 'book' || kind === 'podcast' ? 'book' : 'play', start ? { uri, start } : { uri }] as const;

/** What the rows of a library list can do. `onRadio` and `onChannel` are absent where the server offers neither. */
export function useLibraryActions() {
  const player = usePlayer();
  const page = useMediaPage();
  const busy = usePlayerBusy();
  const nowUri = useMusic(({ now }) => now?.uri) || undefined;
  const hasRadio = useMusic(isRadioAvailable);
  const hasChannels = useFeature('music_channel', useServiceServer('/music'));
  const isUnderWay = useUnderWay();
  const onPlay = (item: Playable) => void player.act(...playing(item));
  const onRadio = ({ uri }: Playable) => void player.act('radio', { uri });
  const onChannel = (who: ChannelRef) => page.openSheet({ name: 'channel', who });
  return {
    nowUri,
    busy,
    onPlay,
    /** Whether it was tapped and the player doesn't report it yet. */
    isStarting: (item: Playable) => isUnderWay(...playing(item)),
    onRadio: hasRadio ? onRadio : undefined,
    onAbout: page.openAbout,
    onChannel: hasChannels ? onChannel : undefined,
  };
}
