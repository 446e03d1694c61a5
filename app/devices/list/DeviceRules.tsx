/*
 * Draws the controls for a device's kind, its single rules, its expiry and the projects it may
 * see. Each control shows the value in force and says where it came from or what it means, then
 * reports a choice through a callback. Null is the shared signal for "no own setting": it returns
 * the kind to what the device reports, a rule to its inherited value and the scope to every chat.
 * The limits are split into two pickers that take the same props and appear independently of each
 * other.
 */
import { useState } from 'react';
import type { DeviceEntry, ScopeChoice } from '~/core/api/devices/devices';
import { Fold } from '~/devices/Fold';
import { type ExpiryChoice, expiryOptions, untilLabel } from '~/devices/pairing/expiry';
import { useTranslate } from '~/i18n/runtime';
import { sameJson } from '~/lib/data/records';
import { Key } from '~/shell/ui/Key';
import { Check, CheckList } from '~/shell/ui/rows/CheckList';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import type { Tick } from './deviceChanges';
import { kindLabel, offeredKinds, type RuleTable, ruleLabel, ruleValueLabel, shownRules } from './deviceLabels';

interface RuleLineProps {
  /**
   * Taken from what shownRules returns, so the two can't drift apart.
   */
  rule: ReturnType<typeof shownRules>[number];
  kind: string;
  onChange: (value: unknown) => void;
}

function RuleLine({ rule: { row, value, source }, kind, onChange }: RuleLineProps) {
  const t = useTranslate();
  // A value that is not among the choices is put in front of them, or the select would have no
  // option to show for it. With choices [1, 2] and a value of 3, the options are 3, 1, 2. The
  // comparison goes by content, so lists and objects match too.
  const values = row.choices.some((choice) => sameJson(choice, value)) ? row.choices : [value, ...row.choices];
  // Only a rule set on this device gets the reset key; one that comes from the kind or the default
  // has nothing to reset.
  const isSetHere = source === 'owner';
  const inherited =
    source === 'kind' && kind ? t('devices.ruleFromKind', { kind: kindLabel(t, kind) }) : t('devices.ruleFromDefault');
  // Options travel as JSON text, so that the boolean true and the string "true" stay distinct and
  // come back with their type. Null is disabled as an option because onChange(null) already means
  // a reset. A rule without choices is shown but can't be changed.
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
  // When the kind was not set by the owner, the select stands on its empty option, whose label
  // names the kind the device reported.
  const isSetHere = device.kind_set_by === 'owner';
  const reported = kind ? t('devices.kindReported', { kind: kindLabel(t, kind) }) : t('devices.kindNotSaid');
  const rules = shownRules(device, table);
  // Counts the rules that differ by the owner's choice, so the title of the fold tells of them
  // while it is closed.
  const n = rules.filter(({ source }) => source === 'owner').length;
  // The empty string stands for "as the device says" inside the select and is turned into null for
  // onKind.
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

interface DeviceLimitsProps {
  device: DeviceEntry;
  /** The server has such limits, though it may leave out those that a device doesn't have. */
  offered: boolean;
  /**
   * An empty list hides the scope picker, whatever offered says.
   */
  choices: ScopeChoice[];
  /** In seconds. */
  now: number;
  setExpiry: (choice: ExpiryChoice) => void;
  /** Null for every chat. */
  setScope: (change: Tick | null) => void;
}

/**
 * If an expiry is set, an extra option 'set' comes first to show it. Picking that option again
 * sends nothing, as it is only a label for the present state. Without an expiry the value is
 * 'always', which has to be among the values of expiryOptions.
 */
function ExpiryPicker({ device: { expires_at: at }, now, setExpiry }: DeviceLimitsProps) {
  const t = useTranslate();
  const options = expiryOptions(t, 'devices.stopsNever');
  return (
    <SelectRow
      label={t('devices.stopsWorking')}
      hint={t(at ? 'devices.stopsHintSet' : 'devices.stopsHint')}
      value={at ? 'set' : 'always'}
      options={at ? [{ value: 'set' as const, label: untilLabel(t, at, now) }, ...options] : options}
      onChange={(choice) => choice !== 'set' && setExpiry(choice)}
    />
  );
}

function ScopePicker({ device: { scope }, choices, setScope }: DeviceLimitsProps) {
  const t = useTranslate();
  // "Some" was picked, and no project yet.
  const [picking, setPicking] = useState(false);
  const ticked = scope?.projects ?? [];
  // True for a stored scope, and also right after "some" was picked, when there is nothing to
  // store yet.
  const seesSome = Boolean(scope) || picking;
  const someHint = ticked.length > 0 ? 'devices.seesSomeHint' : 'devices.seesPickHint';

  // Picking "some" sends nothing and only opens the list; the first tick creates the scope.
  // Picking "all" sends null only if there is a scope to lift.
  const pick = (sees: 'all' | 'some') => {
    setPicking(sees === 'some');
    if (sees === 'all' && scope) setScope(null);
  };

  // The last ticked project can't be unticked: with ticked [4], the box of 4 is disabled. The way
  // back to every chat is the "all" option, so an empty scope is never sent from here.
  return (
    <div>
      <SelectRow
        label={t('devices.sees')}
        hint={t(seesSome ? someHint : 'devices.seesAllHint')}
        value={seesSome ? 'some' : 'all'}
        options={[
          { value: 'all', label: t('devices.seesAll') },
          { value: 'some', label: t('devices.seesSome') },
        ]}
        onChange={pick}
      />
      {seesSome && (
        <CheckList label={t('devices.seesSome')} hideLabel>
          {choices.map(({ id, name }) => (
            <Check
              key={id}
              label={name || String(id)}
              checked={ticked.includes(id)}
              disabled={ticked.length === 1 && ticked[0] === id}
              onChange={(on) => setScope({ id, on })}
            />
          ))}
        </CheckList>
      )}
    </div>
  );
}

/** When a device stops working and which chats it sees, as far as the server has such limits. */
export const DeviceLimits = (props: DeviceLimitsProps) => (
  <>
    {(props.offered || props.device.expires_at !== undefined) && <ExpiryPicker {...props} />}
    {props.choices.length > 0 && <ScopePicker {...props} />}
  </>
);
