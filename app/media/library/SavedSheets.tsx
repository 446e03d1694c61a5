/*
 * Shows the sheet that `SavedItems` has open, as its `sheet` store tells. The sheets keep no
 * state: their keys call methods of `saved`. Removing, downloading and playing each close the
 * sheet before the request starts, so those keys don't close it themselves. Playing on Spotify may
 * then open another sheet, if the answer asks for a device or finds none.
 */
import type { LibraryItem } from '~/core/api/media/mediaLibrary';
import { openExternal } from '~/core/native/links';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { Option, Options } from '~/media/ui/choices';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import type { SavedItems, SpotifyDevice } from './SavedItems';
import { isUndownloadedLink, manageHint } from './SavedItems';

interface ItemSheetProps {
  saved: SavedItems;
  item: LibraryItem;
}

const CancelKey = ({ saved }: { saved: SavedItems }) => (
  <Key onClick={saved.closeSheet}>{useTranslate()('common.cancel')}</Key>
);

/**
 * At most one of the two middle keys shows: the first needs a copy on the server, the second needs
 * `downloaded` to be exactly false. Both are for the list "saved" alone, so an album can only be
 * removed.
 */
function ManageSheet({ saved, item, list }: ItemSheetProps & { list: string }) {
  const t = useTranslate();
  return (
    <Sheet
      label={t('media.linkManageLabel')}
      title={t('media.linkManageTitle', { title: item.title || item.uri })}
      onClose={saved.closeSheet}
    >
      <p className="hint">{t(manageHint(item, list))}</p>
      <KeyRow>
        <CancelKey saved={saved} />
        {list === 'saved' && item.downloaded && (
          <Key onClick={() => saved.remove(item, { keepLink: true })}>{t('media.linkClear')}</Key>
        )}
        {list === 'saved' && isUndownloadedLink(item) && (
          <Key data-testid="link-download" onClick={() => saved.download(item)}>
            {t('media.aboutDownload')}
          </Key>
        )}
        <Key look="danger" onClick={() => saved.remove(item)}>
          {t('media.practiceRemove')}
        </Key>
      </KeyRow>
    </Sheet>
  );
}

/**
 * Opened when Spotify's refusal has the code "choose". A tap plays the same item again, this time
 * with the id of the device.
 */
function DevicesSheet({ saved, item, devices }: ItemSheetProps & { devices: SpotifyDevice[] }) {
  const title = useTranslate()('media.spotifyChoose');
  return (
    <Sheet label={title} onClose={saved.closeSheet}>
      <Options label={title}>
        {devices.map(({ id, name }) => (
          <Option key={id} label={name} onClick={() => saved.playOnSpotify(item, id)} />
        ))}
      </Options>
      <KeyRow>
        <CancelKey saved={saved} />
      </KeyRow>
    </Sheet>
  );
}

/**
 * Opened on the code "no_device". The retry names no device, so it can end in this sheet again, or
 * in the one with the devices if there is now a choice.
 */
function SpotifyClosedSheet({ saved, item }: ItemSheetProps) {
  const t = useTranslate();
  return (
    <Sheet label={t('media.spotifyOpenTitle')} onClose={saved.closeSheet}>
      <p className="hint">{t('media.spotifyOpenHint')}</p>
      <KeyRow>
        <CancelKey saved={saved} />
        {item.link && <Key onClick={() => openExternal(item.link)}>{t('media.spotifyOpen')}</Key>}
        <Key look="primary" onClick={() => saved.playOnSpotify(item)}>
          {t('media.spotifyRetry')}
        </Key>
      </KeyRow>
    </Sheet>
  );
}

/** The sheet that is open for a saved link or an album, if any. */
export function SavedSheets({ saved, list }: { saved: SavedItems; list: string }) {
  // Subscribes to the store, so a sheet that is set after a request shows without help from the
  // parent.
  const sheet = useStore(saved.sheet);
  if (!sheet) return null;
  // `name` tells the sheets apart, and the last return takes what the two checks leave. A new kind
  // of sheet needs its own check above it.
  if (sheet.name === 'manage') return <ManageSheet saved={saved} item={sheet.item} list={list} />;
  if (sheet.name === 'devices') return <DevicesSheet saved={saved} item={sheet.item} devices={sheet.devices} />;
  return <SpotifyClosedSheet saved={saved} item={sheet.item} />;
}
