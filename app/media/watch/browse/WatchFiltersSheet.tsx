/*
 * Shows one select row for each filter the server describes, above keys that clear the choices or
 * close the sheet. The sheet keeps no state: the values come from the caller, and the rows follow
 * a change only once the caller passes the new record back in.
 */
import type { WatchDiscoverPage } from '~/core/api/watch/watch';
import { useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';

interface WatchFiltersSheetProps {
  filters: WatchDiscoverPage['filters'];
  values: Record<string, string>;
  /**
   * Gets the complete record, not just the changed filter: with { a: '1' } and b set to '2', it is
   * { a: '1', b: '2' }.
   */
  onChange: (values: Record<string, string>) => void;
  onClose: () => void;
}

/** The extra filters that the server offers for a discover list. A change counts at once. */
export function WatchFiltersSheet({ filters, values, onChange, onClose }: WatchFiltersSheetProps) {
  const t = useTranslate();
  // Its empty value is also what a row falls back to when the record has no entry for that filter,
  // so this option is then the selected one.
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
