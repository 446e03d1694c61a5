/*
 * Picks the heading from the view's current state and passes a pressed sub-view to the model,
 * whose view then decides which button is marked. It keeps no state of its own.
 */
import { useTranslate } from '~/i18n/runtime';
import type { LibraryModel, LibraryView } from '~/media/library/model/LibraryModel';
import { kindLabels, librarySubViews, listChoice, subViewLabel } from '~/media/library/model/libraryLists';

/** Names the list, and switches between all its rows, their people and their genres. */
export function LibraryHead({ model, view }: { model: LibraryModel; view: LibraryView }) {
  const t = useTranslate();
  const { kind } = model;
  // 'recent' has its label here and does not go through `listChoice`.
  const ownLabel = view.list === 'recent' ? 'media.recent' : listChoice(kind, view.list).label;
  const searchLabel = kind === 'music' ? 'media.musicSearchKey' : 'media.podcastSearchKey';
  // The heading goes by precedence: an active search wins over an open catalogue, and the
  // catalogue wins over the list underneath it.
  return (
    <header className="library-head">
      <h2>{t(view.searching ? searchLabel : (view.catalog?.list.label ?? ownLabel))}</h2>
      <fieldset aria-label={t(kindLabels[kind])}>
        {librarySubViews[kind].map((subView) => (
          <button
            key={subView}
            type="button"
            aria-pressed={subView === view.subView}
            onClick={() => model.chooseSubView(subView)}
          >
            {t(subViewLabel(kind, subView))}
          </button>
        ))}
      </fieldset>
    </header>
  );
}
