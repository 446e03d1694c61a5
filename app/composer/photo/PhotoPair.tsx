/*
 * Shows a picture alone, or beside its edited version once there is a `result`. `PhotoPair`
 * decides on layout and captions, and `Picture` turns either form of a photo's source into an
 * image address.
 */
import { useTranslate } from '~/i18n/runtime';
import { useObjectUrl } from '~/lib/dom/useObjectUrl';
import type { Photo } from './usePhotoEdits';

function Picture({ photo, alt, testId }: { photo?: Photo; alt: string; testId?: string }) {
  const source = photo?.source;
  // A string source is an address already, so only a Blob needs an object URL. The hook still runs
  // with null, to keep the order of hooks the same.
  const objectUrl = useObjectUrl(source instanceof Blob ? source : null);
  const url = typeof source === 'string' ? source : objectUrl;
  return <div className="photo-edit-frame">{url && <img src={url} alt={alt} data-testid={testId} />}</div>;
}

interface PhotoPairProps {
  original?: Photo;
  result?: Photo;
  /** How many edits led to the result. */
  count: number;
  editing: boolean;
}

/** The original, and beside it the last result once there is one. */
export function PhotoPair({ original, result, count, editing }: PhotoPairProps) {
  const t = useTranslate();
  // While a further edit runs, the earlier result stays visible and is marked busy.
  return (
    <div
      className={result ? 'photo-edit-pics two' : 'photo-edit-pics'}
      data-clip-ok="pictures scaled to fit, side by side"
    >
      <figure>
        <Picture photo={original} alt={t('photoEdit.original')} />
        {result && <figcaption>{t('photoEdit.original')}</figcaption>}
      </figure>
      {result && (
        <figure aria-busy={editing}>
          <Picture photo={result} alt={t('photoEdit.edited')} testId="photo-edit-result" />
          <figcaption>{count > 1 ? t('photoEdit.editedN', { count }) : t('photoEdit.edited')}</figcaption>
        </figure>
      )}
    </div>
  );
}
