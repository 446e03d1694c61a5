/*
 * Shows where a title can be watched, as labelled lines of service names. `offerLines` turns the
 * loaded offers into those lines, and `Offer` draws each name as a link or as plain text. With no
 * lines, a sentence says so under the same heading, and the attribution is shown in both cases
 * when it isn't empty.
 */
import { Fragment } from 'react';
import type { WatchOffers } from '~/core/api/watch/watchTitles';
import { openLink } from '~/core/native/links';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { offerLines } from './titleFacts';

function Offer({ name, label, url }: { name: string; label: string; url: string }) {
  const t = useTranslate();
  // An offer without an address stays readable as text, since a key would have nothing to open.
  if (!url) return name;
  return (
    <Key
      look="link"
      title={t('media.watchOpenIn', { name: label || name })}
      data-testid="watch-where-open"
      onClick={() => openLink(url)}
    >
      {name}
    </Key>
  );
}

/** The services that stream, rent or sell a title in the user's region. */
export function WhereToWatch({ offers }: { offers: WatchOffers }) {
  const t = useTranslate();
  // Within a line the offer's name is the React key, so names must differ there. A comma goes
  // before each offer but the first: three offers read "A, B, C".
  const lines = offerLines(offers);
  return (
    <section className="watch-where" data-testid="watch-sheet-where">
      <h3 className="media-heading">{t('media.watchWhere', { region: offers.region })}</h3>
      {lines.map((line) => (
        <p key={line.label} className="watch-offers">
          <span className="status">{t(line.label)}: </span>
          {line.offers.map((offer, at) => (
            <Fragment key={offer.name}>
              {at > 0 && ', '}
              <Offer {...offer} />
            </Fragment>
          ))}
        </p>
      ))}
      {lines.length === 0 && <p className="watch-offers">{t('media.watchNowhere')}</p>}
      {offers.attribution && <p className="watch-credit">{offers.attribution}</p>}
    </section>
  );
}
