import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { useMusic } from '~/media/player/usePlayer';
import { useMediaPage } from './mediaContext';
import { canShow, listOfKind, searchKinds, type TabAvailability } from './tabNames';

const AboutSheet = lazyPart(async () => (await import('~/media/sheets/about/AboutSheet')).AboutSheet);
const ChannelPage = lazyPart(async () => (await import('~/media/sheets/channel/ChannelPage')).ChannelPage);
const OutputChooser = lazyPart(async () => (await import('~/media/player/output/OutputChooser')).OutputChooser);
const SearchAllSheet = lazyPart(async () => (await import('~/media/sheets/search/SearchAllSheet')).SearchAllSheet);

/** The sheet that is open over the page. */
export function PageSheets({ available }: { available: TabAvailability }) {
  const page = useMediaPage();
  const sheet = useStore(page.state, (state) => state.sheet);
  const output = useMusic(({ where }) => where);

  switch (sheet?.name) {
    case 'about': {
      const close = (acted: boolean) => {
        page.closeSheet();
        sheet.onClose?.(acted);
      };
      return <AboutSheet key={`${sheet.item.uri} ${sheet.item.title}`} item={sheet.item} onClose={close} />;
    }
    case 'channel':
      return <ChannelPage who={sheet.who} onClose={page.closeSheet} />;
    case 'output':
      return <OutputChooser output={output ?? sheet.output} onClose={page.closeSheet} />;
    case 'search': {
      const kinds = searchKinds.filter((kind) => canShow(listOfKind(kind).tab, available));
      return <SearchAllSheet kinds={kinds} onSeeAll={page.seeAll} onClose={page.closeSheet} />;
    }
    default:
      return null;
  }
}
