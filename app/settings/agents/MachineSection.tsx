/*
 * Lists the checks of the server's machine, one row per check, with a key on each row that needs a
 * fix. The rows come from the caller and the jobs from `actions`, so this section holds no state
 * of its own. `needsFix` decides the mark, the count and the keys alike, which keeps the three in
 * agreement.
 */
import type { SetupRow } from '~/core/api/server/serverSetup';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { BusyKey } from '~/shell/ui/BusyKey';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { HealthMark } from './HealthMark';
import { needsFix } from './harnessRules';
import type { HarnessActions } from './useHarnessActions';

/**
 * A state of 'unknown' gets the 'missing' mark too, since `needsFix` covers both. An 'absent' row
 * gets no health, so its mark only holds the space.
 */
function healthOf(row: SetupRow) {
  if (needsFix(row)) return 'missing';
  return row.state === 'ok' ? 'ok' : undefined;
}

/** What the server's machine needs, with a fix for whatever is missing. */
export function MachineSection({ rows, actions }: { rows: SetupRow[]; actions: HarnessActions }) {
  const t = useTranslate();
  const broken = rows.filter(needsFix).length;

  // Without a name the key fixes everything. `isRunning` and `fix` both turn a left-out name into
  // an empty one, so the busy key matches the job started.
  const renderFixKey = (label: string, name?: string) => (
    <BusyKey busy={actions.isRunning('fix', name)} waits={actions.locked} onClick={() => actions.fix(name)}>
      {label}
    </BusyKey>
  );
  const detailOf = ({ what, state, detail }: SetupRow) =>
    dotted(what, state === 'absent' && detail, (state === 'missing' || state === 'unknown') && t(`setup.${state}`));

  return (
    <Section title={t('setup.title')} end={broken > 1 && renderFixKey(t('setup.fixAll'))} testId="setup-machine">
      <p className="hint">{t(broken > 0 ? 'setup.hint' : 'setup.allOk')}</p>
      <List>
        {rows.map((row) => (
          <ListRow
            key={row.name}
            data-setup={row.name}
            icon={<HealthMark health={healthOf(row)} />}
            label={
              <>
                {row.name} {row.kind === 'extra' && <span className="badge">{t('setup.optional')}</span>}
              </>
            }
            hint={detailOf(row)}
            end={needsFix(row) && renderFixKey(t('setup.fix'), row.name)}
          />
        ))}
      </List>
    </Section>
  );
}
