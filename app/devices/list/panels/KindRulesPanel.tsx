/*
 * Shows a device's kind and, in a fold, its rules, with a note on where each value comes from.
 * shownRules joins the server's table with the device's values, and each result becomes one
 * RuleLine. A value can come from the owner, from the kind or from the default, and just the
 * owner's can be reset. Null sent upward means giving up the owner's choice, for the kind as for a
 * rule.
 */
import type { DeviceEntry } from '~/core/api/devices/devices';
import { Fold } from '~/devices/Fold';
import { kindLabel, ruleLabel, ruleValueLabel } from '~/devices/list/model/deviceLabels';
import { offeredKinds, type RuleTable, shownRules } from '~/devices/list/model/deviceRules';
import { useTranslate } from '~/i18n/runtime';
import { sameJson } from '~/lib/data/records';
import { Key } from '~/shell/ui/Key';
import { SelectRow } from '~/shell/ui/rows/SelectRow';

interface RuleLineProps {
  rule: ReturnType<typeof shownRules>[number];
  kind: string;
  onChange: (value: unknown) => void;
}

/**
 * Select values are JSON text, so a choice keeps its type on the way back: true becomes "true" and
 * is parsed to the boolean again. A null value can be shown but not picked, because onChange(null)
 * means a reset.
 */
function RuleLine({ rule: { row, value, source }, kind, onChange }: RuleLineProps) {
  const t = useTranslate();
  // A current value that the choices lack is put in front, or the select could not show it:
  // "quiet" with the choices on and off gives quiet, on, off. The comparison is by JSON, so equal
  // lists or objects match too.
  const values = row.choices.some((choice) => sameJson(choice, value)) ? row.choices : [value, ...row.choices];
  const isSetHere = source === 'owner';
  // Without a kind there is nothing to name, so the hint speaks of the default even if the source
  // is the kind.
  const inherited =
    source === 'kind' && kind ? t('devices.ruleFromKind', { kind: kindLabel(t, kind) }) : t('devices.ruleFromDefault');
  return (
    <div className="rule-line" data-rule={row.id}>
      <SelectRow
        label={ruleLabel(t, row)}
        hint={isSetHere ? t('devices.ruleFromOwner') : inherited}
        value={JSON.stringify(value)}
        options={values.map((one) => ({
          value: JSON.stringify(one),
          label: ruleValueLabel(t, one),
          disabled: one === null,
        }))}
        disabled={row.choices.length === 0}
        onChange={(json) => onChange(JSON.parse(json))}
      />
      {isSetHere && (
        <Key look="quiet" onClick={() => onChange(null)}>
          {t('devices.ruleReset')}
        </Key>
      )}
    </div>
  );
}

/**
 * Without a table the kinds come from the built-in list and the rules are read-only.
 */
interface KindRulesPanelProps {
  device: DeviceEntry;
  table?: RuleTable;
  /** Null: as the device says. */
  onKind: (kind: string | null) => void;
  /** Null: back to the default. */
  onRule: (id: string, value: unknown) => void;
}

/** A device's kind, and the rules in which it may differ from that kind. */
export function KindRulesPanel({ device, table, onKind, onRule }: KindRulesPanelProps) {
  const t = useTranslate();
  const { kind } = device;
  // Once the owner has set the kind, device.kind holds that choice. The empty option then reads
  // "as it says" rather than naming a kind, and picking it sends null.
  const isSetHere = device.kind_set_by === 'owner';
  // Shown just while the kind is not set by the owner, so kind is then what the device reported,
  // or empty.
  const reported = kind ? t('devices.kindReported', { kind: kindLabel(t, kind) }) : t('devices.kindNotSaid');
  const rules = shownRules(device, table);
  // Counts the rules set by the owner for the fold's title: the sources owner, kind, owner give 2.
  // With 0 the plain title is used.
  const n = rules.filter(({ source }) => source === 'owner').length;
  return (
    <>
      <SelectRow
        label={t('devices.kind')}
        hint={isSetHere && t('devices.kindSetHere')}
        value={isSetHere ? kind : ''}
        options={[
          { value: '', label: isSetHere ? t('devices.kindAsItSays') : reported },
          ...offeredKinds(table).map((value) => ({ value, label: kindLabel(t, value) })),
        ]}
        onChange={(value) => onKind(value || null)}
      />
      {rules.length > 0 && (
        <Fold title={n > 0 ? t('devices.rulesSetHere', { n }) : t('devices.rules')}>
          <p className="hint">{t('devices.rulesHint')}</p>
          {rules.map((rule) => (
            <RuleLine key={rule.row.id} rule={rule} kind={kind} onChange={(value) => onRule(rule.row.id, value)} />
          ))}
        </Fold>
      )}
    </>
  );
}
