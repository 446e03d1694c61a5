/*
 * Shows the practice catalog with its tools, rows and sheets. `PracticeList` waits for the
 * catalog, and `LoadedList` then holds what the parts share: one set of actions, one state for
 * kept videos and one open sheet. Rows only report taps and holds; the handlers here turn a
 * picture tap into the About sheet and a hold into the remove sheet, which can lead on to the
 * style chooser. Changes to a style go through `take`, and results of actions show in the note
 * above the views.
 */
import { Wind } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { type PracticeCatalog, type PracticeItem, setPracticeStyle } from '~/core/api/media/practice';
import { useFeature } from '~/core/net/features/featureHooks';
import { usePageNow } from '~/core/net/pageServer';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import type { Id } from '~/lib/data/fields';
import { useStore } from '~/lib/store';
import { useMediaPage, usePracticeCatalog } from '~/media/page/mediaContext';
import { usePlayer } from '~/media/player/MusicPlayer';
import { SleepTimer } from '~/media/player/SleepTimer';
import { AddLinkForm } from '~/media/ui/AddLinkForm';
import { Tip } from '~/shell/tips/Tip';
import { useTip } from '~/shell/tips/useTip';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Note } from '~/shell/ui/Note';
import { BreatheSheet } from './BreatheSheet';
import { PracticeRow } from './PracticeRow';
import { isFeedPlaceholder, isVideoSiteItem, practiceAbout } from './practiceItems';
import { RemoveSheet } from './RemoveSheet';
import { StyleChooser } from './StyleChooser';
import { UploadRow } from './UploadRow';
import { usePracticeActions } from './usePracticeActions';
import { useKeeping } from './video/KeepKey';
import { useOfflineVideos } from './video/offlineVideos';
import { AllPractices } from './views/AllPractices';
import { timeText } from './views/allViewRules';
import { PracticeViews } from './views/PracticeViews';
import { useAllView } from './views/useAllView';
import './practiceList.css';

/**
 * The viewer's code is fetched apart from this module, either when it is first rendered or earlier
 * through `load()`.
 */
const LazyPracticeViewer = lazyPart(async () => (await import('./video/PracticeViewer')).PracticeViewer);

const infoTipShowings = 3;

/**
 * One value stands for all three sheets, so at most one is open. The remove and style sheets carry
 * their own practice and keep showing it even if the catalog is replaced meanwhile.
 */
type PracticeSheet = { name: 'breathe' } | { name: 'remove' | 'style'; item: PracticeItem };

/**
 * Mounted only once there is a catalog, so its hooks and handlers can read the lists without
 * checking for undefined.
 */
function LoadedList({ catalog, seedQuery }: { catalog: PracticeCatalog; seedQuery?: string }) {
  const t = useTranslate();
  const now = usePageNow(60);
  const page = useMediaPage();
  const { attempt } = usePlayer();
  const { take } = usePracticeCatalog();
  const canUpload = useFeature('practice_upload');
  const all = useAllView(catalog, seedQuery);
  const actions = usePracticeActions({ catalog, take, onWidget: page.showNow });
  const keeping = useKeeping();
  const hasOfflineVideo = useOfflineVideos(({ saved }) => saved.size > 0);
  // The dependency is a boolean, so the effect runs again only when saved videos go from none to
  // some or back, not for each further one. A failed load is ignored because this only prepares
  // the viewer ahead of time.
  useEffect(() => {
    // Without a network, its code couldn't be loaded any more.
    if (hasOfflineVideo) LazyPracticeViewer.load().catch(() => {});
  }, [hasOfflineVideo]);
  // The tip is about tapping a picture, and only rows of the video site have a key there. A
  // catalog without such a practice therefore never asks for the tip.
  const [tipShown, hideTip, endTip] = useTip(
    'mivora.practiceInfoTip',
    infoTipShowings,
    catalog.items.some(isVideoSiteItem),
  );
  // Each opening must set a new object, because `closeSheet` compares by identity. If a callback
  // was made while the remove sheet was open and the style sheet has replaced it since, the late
  // close finds another object and leaves it open.
  const [sheet, setSheet] = useState<PracticeSheet>();
  const { breathe, sleep } = catalog;

  // What closes a sheet may take a while, and must not close one that was opened since.
  const closeSheet = () => setSheet((open) => (open === sheet ? undefined : open));
  const askToRemove = (item: PracticeItem) => setSheet({ name: 'remove', item });
  // Builds the About sheet's keys from the same actions as the rows use. `onClose` is passed only
  // when the sheet was requested through the page's state, so that the request can be ended; a tap
  // on a picture leaves it out.
  const openAbout = (item: PracticeItem, onClose?: (acted: boolean) => void) => {
    // Undefined rather than a function that does nothing, so the sheet can tell that there is
    // nothing to watch.
    const onWatch = item.video ? () => actions.watch(item) : undefined;
    page.openAbout(
      { ...practiceAbout(item), onPlay: () => actions.play(item), onWatch, onRemove: () => askToRemove(item) },
      onClose,
    );
  };
  // A tap on a picture shows that the tip is no longer needed, so this ends it with the call
  // behind its "never" key, not just the one that hides it.
  const onPictureTap = (item: PracticeItem) => {
    if (tipShown) endTip();
    openAbout(item);
  };
  // The sheet closes only after the change was taken. A rejection skips the close and reaches the
  // `attempt` around this call, leaving the chooser open for another try.
  const saveStyle = async (id: Id, path: string[] | null) => {
    await take(setPracticeStyle(id, path));
    closeSheet();
  };

  // The players above send the user here for the About sheet of the practice that they play.
  const aboutId = useStore(page.state, (state) => state.practiceAboutId);
  // An effect event sees the latest catalog without being a dependency of the effect below.
  // Otherwise each new catalog would open the About sheet again for the same id. An id that isn't
  // in the catalog opens nothing.
  const openRequestedAbout = useEffectEvent((id: Id) => {
    const item = catalog.items.find((known) => known.id === id);
    if (item) openAbout(item, page.endPracticeAbout);
  });
  // Runs on mount too, so an id that was set before this tab appeared is still served.
  useEffect(() => {
    if (aboutId !== undefined) openRequestedAbout(aboutId);
  }, [aboutId]);

  const filter = all.filter.value;
  // Shared by the grouped views and the full list, so a row behaves alike in both. It sets no
  // React key; whoever places rows in a list has to.
  const renderRow = (item: PracticeItem) => (
    <PracticeRow
      item={item}
      placeholder={isFeedPlaceholder(catalog.feeds, item)}
      time={timeText(t, item, filter, now)}
      actions={actions}
      keeping={keeping}
      onAbout={onPictureTap}
      onHold={askToRemove}
    />
  );

  // A seed query fills the full list's search and also makes the views start with that list; an
  // empty one counts as none. The breathing sheet needs `breathe` in the present catalog too, so
  // it disappears if a newer catalog lacks it.
  return (
    <section className="practice-list" aria-label={t('media.practice')}>
      <h2 className="visually-hidden">{t('media.practice')}</h2>
      {tipShown && (
        <Tip name="practice-info-tip" onClose={hideTip} onNever={endTip}>
          {t('media.practiceInfoTip')}
        </Tip>
      )}
      <div className="practice-tools">
        {breathe && (
          <button type="button" className="pill" onClick={() => setSheet({ name: 'breathe' })}>
            <Wind size="1.1em" aria-hidden /> {t('media.breathe')}
          </button>
        )}
        {sleep && <SleepTimer chip sleep={sleep} />}
        {canUpload && <UploadRow waits={actions.busy} />}
      </div>
      <AddLinkForm
        draftKey="(practice link)"
        label={t('media.practiceAddLabel')}
        placeholder={t('media.practiceAddPlaceholder')}
        waits={actions.busy}
        onAdd={actions.add}
      />
      <ActionNote of={actions} testId="practice-note" />
      {keeping.note && <Note>{keeping.note}</Note>}
      <PracticeViews
        catalog={catalog}
        now={now}
        startWithAll={Boolean(seedQuery)}
        onFilterOpen={all.loadFindStyles}
        renderRow={renderRow}
      >
        <AllPractices catalog={catalog} model={all} renderRow={renderRow} />
      </PracticeViews>
      {actions.video && <LazyPracticeViewer video={actions.video} onClose={actions.closeVideo} />}
      {sheet?.name === 'breathe' && breathe && (
        <BreatheSheet
          options={breathe}
          onStarted={(title) => {
            closeSheet();
            // The note belongs to the tab's actions, so it is still seen after the sheet has gone.
            actions.setNote(t('media.breatheStarted', { title }));
          }}
          onClose={closeSheet}
        />
      )}
      {sheet?.name === 'remove' && (
        <RemoveSheet
          catalog={catalog}
          item={sheet.item}
          busy={actions.busy}
          onRemove={(id) => {
            // Closes before the request is sent, so the outcome can't be shown in the sheet, and a
            // slow answer doesn't keep it open.
            closeSheet();
            void actions.remove(id, sheet.item.title);
          }}
          onChangeStyle={() => setSheet({ name: 'style', item: sheet.item })}
          onClose={closeSheet}
        />
      )}
      {sheet?.name === 'style' && (
        <StyleChooser
          practice={sheet.item}
          tree={catalog.styles}
          onSave={(path) => attempt(() => saveStyle(sheet.item.id, path), sheet.item.title)}
          onClose={closeSheet}
        />
      )}
    </section>
  );
}

/** The practice tab: meditations, yoga and the like, to play, watch, keep, add and sort into styles. */
export function PracticeList({ seedQuery }: { seedQuery?: string }) {
  // The catalog comes from the context, not from a request made here.
  const { list, load } = usePracticeCatalog();
  return (
    <>
      <LoadState of={{ ...load, data: list }} />
      {list && <LoadedList catalog={list} seedQuery={seedQuery} />}
    </>
  );
}
