/*
 * Turns the one `sheet` field of the page model into the component drawn over the page, loading
 * each sheet's code on demand. Closing goes back through the model, which clears the field, and
 * the switch then yields nothing.
 */
import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { useMusic } from '~/media/player/usePlayer';
import { useMediaPage } from './mediaContext';
import { canShow, listOfKind, searchKinds, type TabAvailability } from './tabNames';

const LazyAboutSheet = lazyPart(async () => (await import('~/media/sheets/about/AboutSheet')).AboutSheet);
const LazyChannelPage = lazyPart(async () => (await import('~/media/sheets/channel/ChannelPage')).ChannelPage);
const LazyOutputChooser = lazyPart(async () => (await import('~/media/player/output/OutputChooser')).OutputChooser);
const LazySearchAllSheet = lazyPart(async () => (await import('~/media/sheets/search/SearchAllSheet')).SearchAllSheet);

/** The sheet that is open over the page. */
export function PageSheets({ available }: { available: TabAvailability }) {
  const page = useMediaPage();
  const sheet = useStore(page.state, (state) => state.sheet);
  // Read before the switch because a hook must run on every render, whichever sheet is open.
  const output = useMusic(({ where }) => where);

  switch (sheet?.name) {
    case 'about': {
      // The sheet is cleared before the callback runs, so a sheet that `onClose` opens in turn is
      // not closed again.
      const close = (acted: boolean) => {
        page.closeSheet();
        sheet.onClose?.(acted);
      };
      // Another item gives another key, so the sheet starts afresh and keeps no state of the
      // previous one.
      return <LazyAboutSheet key={`${sheet.item.uri} ${sheet.item.title}`} item={sheet.item} onClose={close} />;
    }
    case 'channel':
      return <LazyChannelPage who={sheet.who} onClose={page.closeSheet} />;
    case 'output':
      // The output reported now wins over the one the sheet was opened with.
      return <LazyOutputChooser output={output ?? sheet.output} onClose={page.closeSheet} />;
    case 'search': {
      const kinds = searchKinds.filter((kind) => canShow(listOfKind(kind).tab, available));
      return <LazySearchAllSheet kinds={kinds} onSeeAll={page.seeAll} onClose={page.closeSheet} />;
    }
    default:
      return null;
  }
}
