/*
 * Draws one feature as a row that folds open. The model in use, the usage figures, the change key
 * and the warnings show even while it is folded; opening it adds the chart and the details.
 * Whether it is open or unsaved is decided by the parent and passed in, and the row itself only
 * remembers, in `ChangeModel`, whether the chooser is showing. What the chooser reports goes
 * straight to the parent through `events`.
 */
import { Fragment, useState } from 'react';
import type { ModelRole } from '~/core/api/settings/models';
import { formatDate, formatItems, type TextKey, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { Fact } from '~/settings/page/subPageParts';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { ListRow } from '~/shell/ui/rows/ListRow';
import { type ChooserEvents, ModelChooser } from './ModelChooser';
import { ModelUsageChart } from './ModelUsageChart';
import { modelUsageSummary } from './modelRules';

/**
 * Serves three purposes: the order on screen, the keys into `usage`, and the endings of the text
 * keys, so "d7" needs a text named `models.usage.d7`. A period that the server leaves out is shown
 * as zero calls and zero failures.
 */
const periods = ['today', 'd7', 'd30'] as const;

/** How much a feature was used today, this week and this month. */
function ModelUsageLine({ usage }: { usage: NonNullable<ModelRole['usage']> }) {
  const t = useTranslate();
  return (
    <dl className="model-usage" data-testid="model-usage">
      {periods.map((period) => (
        <Fragment key={period}>
          <dt>{t(`models.usage.${period}`)}</dt>
          <dd>{modelUsageSummary(t, usage[period] ?? { calls: 0, failures: 0 })}</dd>
        </Fragment>
      ))}
    </dl>
  );
}

/**
 * Only a lookup for labels, not a list of permitted costs: a value outside it is displayed as it
 * was sent.
 */
const costLabels: Record<string, TextKey> = {
  free: 'models.cost.free',
  cheap: 'models.cost.cheap',
  costly: 'models.cost.costly',
};

/**
 * The provider, the cost and the personal badge are each left out when the server gives no value,
 * so a suggestion can be a bare model name.
 */
function Suggestion({ model, provider_name, cost, personal }: NonNullable<ModelRole['suggestions']>[number]) {
  const t = useTranslate();
  const costLabel = own(costLabels, cost);
  return (
    <li className="model-line">
      <span>
        <code>{model}</code>
        {provider_name && ` · ${provider_name}`}
      </span>
      {cost && (
        <span className="badge" data-cost={cost} data-testid="suggestion-cost">
          {costLabel ? t(costLabel) : cost}
        </span>
      )}
      {personal && (
        <span className="badge" data-testid="suggestion-personal">
          {t('models.personal')}
        </span>
      )}
    </li>
  );
}

/** What an open feature adds: its calls per day, what sets its model, and what else it could use. */
function ModelDetails({ server, role, withChart }: { server: string; role: ModelRole; withChart: boolean }) {
  const t = useTranslate();
  // Only `suggestions` can be absent and needs a fallback; `settings` is read as a list that is
  // always there.
  const { suggestions = [], settings } = role;
  // Stands in when `role.source` is empty, so the line about what sets the model is filled either
  // way.
  const byDefault = t('models.fromDefault') + (role.default && ` (${role.default})`);
  return (
    <div className="subpage-details" data-testid="model-body">
      {withChart && <ModelUsageChart server={server} feature={role.key} />}
      <Fact label={t('models.then')} testId="model-then">
        {formatItems(role.then)}
      </Fact>
      <Fact label={t('models.from')} testId="model-source">
        {role.source || byDefault}
      </Fact>
      <Fact label={t('models.fallback')}>{role.fallback}</Fact>
      <Fact label={t('models.extras')}>{formatItems(role.extras)}</Fact>
      <Fact label={t('models.service')}>{role.service}</Fact>
      {role.note && (
        <p className="hint" data-testid="model-note">
          {role.note}
        </p>
      )}
      {suggestions.length > 0 && (
        <>
          <h3>{t('models.suggestions')}</h3>
          <ul className="subpage-details" data-testid="model-suggestions">
            {suggestions.map((suggestion) => (
              <Suggestion key={`${suggestion.provider}:${suggestion.model}`} {...suggestion} />
            ))}
          </ul>
        </>
      )}
      {settings.length > 0 && (
        <>
          <h3>{t('models.settings')}</h3>
          <ol className="model-settings" data-testid="model-settings">
            {settings.map((name) => (
              <li key={name}>
                <code>{name}</code>
              </li>
            ))}
          </ol>
        </>
      )}
    </div>
  );
}

/**
 * Tells which model answers now and where it runs. The unsaved badge stands beside the model still
 * in use, because a draft changes nothing on the server.
 */
function InUse({ role, unsaved }: { role: ModelRole; unsaved: boolean }) {
  const t = useTranslate();
  // The label and the host are optional on their own: with both, the model is followed by " ·
  // label (host)".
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

/**
 * `of` gathers what is left after `events`, that is the server and the role, and passes both to
 * the chooser.
 */
function ChangeModel({ events, ...of }: Pick<ModelFeatureRowProps, 'server' | 'role' | 'events'>) {
  const t = useTranslate();
  // Closing unmounts the chooser, and its draft goes with it, so the next opening starts from the
  // role's current model. The same happens when the row stops offering the change.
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

/**
 * `canChange` speaks for the device or page, while `role.choosable` speaks for the feature; the
 * change key needs both.
 */
interface ModelFeatureRowProps {
  server: string;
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
  const { server, role, open, unsaved, canChange, showsUsage, events, onToggle } = props;
  const t = useTranslate();
  // Shared by the failed and the normal form of the row, so a feature keeps its name and hint in
  // either. A role without a label goes by its key.
  const head = {
    'data-role': role.key,
    label: role.label || role.key,
    hint: role.needs && `${t('models.needs')} ${role.needs}`,
  };
  // An error replaces the row only when the suggestions are missing too. An empty list counts as
  // present, so such a role still gets the full row. The short form has no toggle and cannot be
  // opened.
  if (role.error && !role.suggestions) {
    return (
      <ListRow {...head}>
        <Note failed testId="model-failed">
          {t('models.failed', { error: role.error })}
        </Note>
      </ListRow>
    );
  }

  // One value decides both the usage line and the chart. If the page hides usage or the role has
  // none, neither is shown, and the chart is not mounted even in an open row.
  const usage = showsUsage ? role.usage : undefined;
  return (
    <ListRow {...head} expanded={open} keyTestId="model-toggle" onClick={onToggle}>
      <InUse role={role} unsaved={unsaved} />
      {usage && <ModelUsageLine usage={usage} />}
      {canChange && role.choosable && <ChangeModel server={server} role={role} events={events} />}
      <Health role={role} />
      {open && <ModelDetails server={server} role={role} withChart={usage !== undefined} />}
    </ListRow>
  );
}
