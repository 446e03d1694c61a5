import { useState } from 'react';
import { useMusicSungEnabled } from '~/core/net/features/featureHooks';
import { useTranslate } from '~/i18n/runtime';
import { useNow } from '~/lib/clock';
import { useStore } from '~/lib/store';
import { useLibraryActions } from '~/media/page/mediaContext';
import type { LibraryKind } from '~/media/page/tabNames';
import { useMediaDownloads, useMediaRefresh } from '~/media/player/usePlayer';
import { AddLinkForm } from '~/media/ui/AddLinkForm';
import { InfoTip } from '~/media/ui/InfoTip';
import { useTip } from '~/shell/tips/useTip';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Note } from '~/shell/ui/Note';
import { CatalogView } from './CatalogView';
import { LibraryModel, type LibraryView } from './model/LibraryModel';
import { availableLists, isKeptList } from './model/libraryLists';
import type { PlayerFile } from './model/rowTexts';
import { OwnRows } from './OwnRows';
import { usePeople } from './people/usePeople';
import type { RowSetting } from './rows/RecentRow';
import { SavedItems } from './saved/SavedItems';
import { SavedSheets } from './saved/SavedSheets';
import { LibraryHead } from './tools/LibraryHead';
import { LibraryTools } from './tools/LibraryTools';
import { useShownRows } from './useShownRows';
import './library.css';

interface LibraryListProps {
  kind: LibraryKind;
  /** The query that the search across all media handed over. */
  seedQuery?: string;
  /** What plays. It is given when the list stands inside the player, where it is shorter and plainer. */
  player?: PlayerFile;
}

function List({ kind, seedQuery, player }: LibraryListProps) {
  const t = useTranslate();
  const inPlayer = player !== undefined;
  const refreshPlayer = useMediaRefresh();
  const [model] = useState(() => new LibraryModel(kind, { seedQuery, inPlayer }));
  const [saved] = useState(
    () => new SavedItems({ chooseList: model.chooseList, reloadList: model.reload, refreshPlayer }),
  );
  const note = useStore(saved.note);
  const chosen = useStore(model.state);
  const hasSung = useMusicSungEnabled();
  const view: LibraryView = chosen.list === 'sung' && !hasSung ? { ...chosen, list: 'recent' } : chosen;
  const { list, subView, grouping } = view;

  const { rows, names, ...load } = useShownRows(model, view);
  const people = usePeople(kind, subView === 'people' ? rows : undefined, view.opened);
  const inCatalog = view.searching || view.catalog !== undefined;
  const showsRows = !inCatalog && Boolean(rows?.length);
  const [showsTip, closeTip, retireTip] = useTip('mivora.mediaInfoTip', 3, showsRows && !inPlayer);

  const actions = useLibraryActions();
  const downloads = useMediaDownloads();
  const now = useNow(60);
  const onAbout: RowSetting['onAbout'] = (item) => {
    if (showsTip) retireTip();
    actions.onAbout(item);
  };
  const groupedBy = grouping.field;
  const setting: RowSetting = { ...actions, onAbout, kind, list, groupedBy, player, names, downloads, now, saved };

  return (
    <div className="library-list">
      {!inPlayer && <LibraryHead model={model} view={view} />}
      {!inPlayer && kind === 'podcast' && (
        <AddLinkForm
          label={t('media.podAddLabel')}
          placeholder={t('media.podAddPlaceholder')}
          onAdd={(url) => saved.add(url)}
        />
      )}
      {note && <Note failed={note.failed}>{note.text}</Note>}
      {showsTip && <InfoTip text="media.infoTip" onClose={closeTip} onNever={retireTip} />}
      <LibraryTools
        model={model}
        view={view}
        lists={availableLists(kind, view.offeredLists, hasSung)}
        placePath={people.placePath}
        offersPlaces={subView === 'people' && !people.open}
      />
      {inCatalog && <CatalogView model={model} view={view} />}
      {!inCatalog && rows && <OwnRows model={model} view={view} rows={rows} people={people} setting={setting} />}
      {!inCatalog && !rows && <LoadState of={{ ...load, data: undefined }} />}
      {showsRows && isKeptList(list) && <p className="hint">{t('media.practiceHint')}</p>}
      <SavedSheets saved={saved} list={list} />
    </div>
  );
}

/** The user's music, books or podcasts, with the ways to find more. It starts afresh for another kind. */
export const LibraryList = (props: LibraryListProps) => <List key={props.kind} {...props} />;
