/*
 * Holds the three sheets that refine a discover list: a range of years, a streaming service and
 * the server's extra filters. None of them stores the choice itself; each hands it to its caller
 * through a callback. They differ in when that happens: years wait in local state until the form
 * is applied, while a service or a filter value is passed on at the press or change.
 */
import { Gift, Tv } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { discoverWatch, type WatchDiscoverPage } from '~/core/api/media/watch';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { own } from '~/lib/data/records';
import type { WatchKind } from '~/media/page/tabNames';
import { MediaArt } from '~/media/ui/MediaArt';
import { Sheet } from '~/shell/overlay/Sheet';
import { Field } from '~/shell/ui/Field';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { buildSpan, firstYear, readSpan, type YearBoxes } from './years';

interface WatchYearsSheetProps {
  span: string;
  lastYear: number;
  /** An empty span stands for any year. */
  onApply: (span: string) => void;
  onClose: () => void;
}

/** Chooses a range of years for a discover list. */
export function WatchYearsSheet({ span, lastYear, onApply, onClose }: WatchYearsSheetProps) {
  const t = useTranslate();
  // The span is read once, when the sheet mounts, and later changes of the prop don't reach the
  // boxes. The caller therefore has to mount the sheet anew for each opening.
  const [boxes, setBoxes] = useState(() => readSpan(span, lastYear));
  // Both ways out with a result come through here, so applying a span also closes the sheet.
  // Closing it otherwise drops what was typed.
  const apply = (chosen: string) => {
    onApply(chosen);
    onClose();
  };
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load a page.
    event.preventDefault();
    apply(buildSpan(boxes, lastYear));
  };
  // The boxes keep the typed text rather than a number, so an empty or half-typed year can stand
  // while the user edits. It is turned into a span only on submit, by `buildSpan`. The limits here
  // don't block the submit, because the form has `noValidate`.
  const box = (end: keyof YearBoxes, label: string) => (
    <Field
      label={label}
      type="number"
      inputMode="numeric"
      min={firstYear}
      max={lastYear}
      step={1}
      value={boxes[end]}
      data-testid={`watch-year-${end}`}
      onChange={(event) => setBoxes({ ...boxes, [end]: event.target.value })}
    />
  );
  return (
    <Sheet label={t('media.watchYearRangeTitle')} className="watch-years" testId="watch-years" onClose={onClose}>
      {/* A year out of range is brought into it, not refused. */}
      <form noValidate onSubmit={submit}>
        {box('from', t('media.watchYearFrom'))}
        {box('to', t('media.watchYearTo'))}
        <p className="hint">{t('media.watchYearRangeHint')}</p>
        <KeyRow>
          <Key onClick={() => apply('')}>{t('media.watchYearAny')}</Key>
          <Key look="primary" type="submit" data-testid="watch-years-apply">
            {t('media.watchYearApply')}
          </Key>
        </KeyRow>
      </form>
    </Sheet>
  );
}

interface WatchServicesSheetProps {
  kind: WatchKind;
  chosen: Id | undefined;
  /**
   * Gets the whole service and not just its id, since the view keeps its name and logo too. The
   * sheet doesn't close itself after a pick; the caller does that.
   */
  onPick: (service: WatchDiscoverPage['services'][number]) => void;
  onClose: () => void;
}

/** Chooses the streaming service whose titles the discover list shows. */
export function WatchServicesSheet({ kind, chosen, onPick, onClose }: WatchServicesSheetProps) {
  const t = useTranslate();
  // The services come with a discover answer for the 'service' list, asked for without further
  // parameters; the rest of the answer is dropped. The kind is the load's key, so films and series
  // each get their own services.
  const load = useLoad([kind], async (signal) => (await discoverWatch(kind, 'service', {}, signal)).services);
  // An entry of the app's own, put before the server's services once these have loaded.
  // `discoverLabel` knows it by the id 'free' and translates its name anew. The icon is chosen by
  // comparing the object itself, which works because the list is built from it in the same render.
  const free = { id: 'free', name: t('media.watchFreeToWatch'), logo: '' };
  // The empty message counts the server's services alone, so it can appear below the free entry.
  return (
    <Sheet label={t('media.watchServicesTitle')} className="watch-services" testId="watch-services" onClose={onClose}>
      {load.data && (
        <div className="watch-service-keys">
          {[free, ...load.data].map((service) => (
            <Key
              key={service.id}
              on={service.id === chosen}
              aria-pressed={service.id === chosen}
              data-testid="watch-service"
              onClick={() => onPick(service)}
            >
              <MediaArt src={service.logo}>{service === free ? <Gift /> : <Tv />}</MediaArt>
              {service.name}
            </Key>
          ))}
        </div>
      )}
      <LoadState of={load} empty={load.data?.length === 0 && t('media.watchServicesNone')} />
    </Sheet>
  );
}

interface WatchFiltersSheetProps {
  filters: WatchDiscoverPage['filters'];
  values: Record<string, string>;
  /**
   * Gets the full set of values and not only the changed one. An empty object clears them all.
   */
  onChange: (values: Record<string, string>) => void;
  onClose: () => void;
}

/** The extra filters that the server offers for a discover list. A change counts at once. */
export function WatchFiltersSheet({ filters, values, onChange, onClose }: WatchFiltersSheetProps) {
  const t = useTranslate();
  // Choosing this keeps the filter's id with an empty text: `{ a: 'x' }` becomes `{ a: '' }`.
  // `setFilters` skips empty values, so such a filter counts as not set.
  const any = { value: '', label: t('media.watchFilterAny') };
  return (
    <Sheet label={t('media.watchFiltersTitle')} testId="watch-filters" onClose={onClose}>
      <Section>
        {filters.map(({ id, label, options }) => (
          <SelectRow
            key={id}
            label={label || id}
            value={own(values, id) ?? ''}
            options={[any, ...options]}
            testId={`watch-filter-${id}`}
            onChange={(value) => onChange({ ...values, [id]: value })}
          />
        ))}
      </Section>
      <KeyRow>
        <Key onClick={() => onChange({})}>{t('media.watchFiltersClear')}</Key>
        <Key onClick={() => onClose()}>{t('common.close')}</Key>
      </KeyRow>
    </Sheet>
  );
}
