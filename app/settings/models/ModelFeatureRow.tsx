import { useState } from 'react';
import type { ModelRole } from '~/core/api/settings/models';
import { formatDate, useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { ListRow } from '~/shell/ui/rows/ListRow';
import { type ChooserEvents, ModelChooser } from './ModelChooser';
import { ModelDetails } from './ModelDetails';
import { ModelUsageLine } from './usage/ModelUsageLine';

function InUse({ role, unsaved }: { role: ModelRole; unsaved: boolean }) {
  const t = useTranslate();
  const { model, where } = role;
  return (
    <p className="model-line" data-testid="model-in-use">
      <span>
        {model ? <code>{model}</code> : t('models.none')}
        <span className="hint">
          {where.label && ` · ${where.label}`}
          {where.host && ` (${where.host})`}
        </span>
      </span>
      {role.personal && (
        <span className="badge" data-testid="model-personal">
          {t('models.personal')}
        </span>
      )}
      {role.chosen && (
        <span className="badge live" data-testid="model-chosen">
          {t('models.chosen')}
        </span>
      )}
      {unsaved && (
        <span className="badge unsaved" data-testid="model-unsaved">
          {t('models.unsaved')}
        </span>
      )}
    </p>
  );
}

function Health({ role: { blocked, on, last } }: { role: ModelRole }) {
  const t = useTranslate();
  return (
    <>
      {blocked && (
        <p className="subpage-warning" data-testid="model-blocked">
          {t('models.blocked', { why: blocked })}
        </p>
      )}
      {on === false && (
        <p className="subpage-warning" data-testid="model-off">
          {t('models.off')}
        </p>
      )}
      {last && (
        <p className={last.ok ? 'hint' : 'subpage-warning'} data-testid="model-last">
          {t(last.ok ? 'models.lastOk' : 'models.lastFailed', {
            when: formatDate(last.at * 1_000, { dateStyle: 'medium', timeStyle: 'short' }),
          })}
        </p>
      )}
    </>
  );
}

function ChangeModel({ events, ...of }: Pick<ModelFeatureRowProps, 'at' | 'role' | 'events'>) {
  const t = useTranslate();
  const [choosing, setChoosing] = useState(false);
  if (choosing) return <ModelChooser {...of} onClose={() => setChoosing(false)} {...events} />;
  return (
    <div className="subpage-keys">
      <Key data-testid="model-change" onClick={() => setChoosing(true)}>
        {t('models.change')}
      </Key>
    </div>
  );
}

interface ModelFeatureRowProps {
  at: string;
  role: ModelRole;
  open: boolean;
  unsaved: boolean;
  canChange: boolean;
  showsUsage: boolean;
  events: ChooserEvents;
  onToggle: () => void;
}

/** One feature of the server with the model that it uses. */
export function ModelFeatureRow(props: ModelFeatureRowProps) {
  const { at, role, open, unsaved, canChange, showsUsage, events, onToggle } = props;
  const t = useTranslate();
  const head = {
    'data-role': role.key,
    label: role.label || role.key,
    hint: role.needs && `${t('models.needs')} ${role.needs}`,
  };
  if (role.error && !role.suggestions) {
    return (
      <ListRow {...head}>
        <Note failed testId="model-failed">
          {t('models.failed', { error: role.error })}
        </Note>
      </ListRow>
    );
  }

  const usage = showsUsage ? role.usage : undefined;
  return (
    <ListRow {...head} expanded={open} keyTestId="model-toggle" onClick={onToggle}>
      <InUse role={role} unsaved={unsaved} />
      {usage && <ModelUsageLine usage={usage} />}
      {canChange && role.choosable && <ChangeModel at={at} role={role} events={events} />}
      <Health role={role} />
      {open && <ModelDetails at={at} role={role} withChart={usage !== undefined} />}
    </ListRow>
  );
}
