/*
 * Lays out the facts about one feature's model, with the usage chart above them when asked for and
 * the suggestions and settings below. It keeps no state and fetches nothing itself; `at` is merely
 * passed on to the chart. Suggestions and settings get their headings only when there is something
 * to list.
 */
import type { ModelRole } from '~/core/api/settings/models';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { Fact } from '~/settings/subpage/details';
import { ModelUsageChart } from './usage/ModelUsageChart';

/**
 * Costs that have a translated label. The type admits any string, because the value comes from the
 * server.
 */
const costLabels: Record<string, TextKey> = {
  free: 'models.cost.free',
  cheap: 'models.cost.cheap',
  costly: 'models.cost.costly',
};

function Suggestion({ model, provider_name, cost, personal }: NonNullable<ModelRole['suggestions']>[number]) {
  const t = useTranslate();
  // A cost missing from the table gives no label, and the badge then shows the server's own word.
  // A suggestion with no cost gets no badge.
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
export function ModelDetails({ at, role, withChart }: { at: string; role: ModelRole; withChart: boolean }) {
  const t = useTranslate();
  // A role may come without suggestions, which is treated like an empty list.
  const { suggestions = [], settings } = role;
  // Used when the role names no source. With a default of m1 the text ends in " (m1)"; with an
  // empty default nothing is added.
  const byDefault = t('models.fromDefault') + (role.default && ` (${role.default})`);
  return (
    <div className="subpage-details" data-testid="model-body">
      {withChart && <ModelUsageChart at={at} feature={role.key} />}
      <Fact label={t('models.then')} testId="model-then">
        {role.then.join(', ')}
      </Fact>
      <Fact label={t('models.from')} testId="model-source">
        {role.source || byDefault}
      </Fact>
      <Fact label={t('models.fallback')}>{role.fallback}</Fact>
      <Fact label={t('models.extras')}>{role.extras.join(', ')}</Fact>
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
