/*
 * Shows one card for each service in the registry, with a note for those who may not change the
 * home server's choices. The registry comes from a hook and not from the result of the load, which
 * only asks for a refresh. A refused save turns the whole page read-only.
 */
import { useState } from 'react';
import { useRole } from '~/core/api/account/useRole';
import { statusOf } from '~/core/net/apiError';
import { useServicesRegistry } from '~/core/net/routing/serviceRoute';
import { refreshServices } from '~/core/net/routing/services';
import { useLanguage, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { SettingsSubPage } from '~/settings/subpage/SettingsSubPage';
import { serverLabel } from '~/shell/controls/servers/serviceLabels';
import { Note } from '~/shell/ui/Note';
import { ServiceCard } from './ServiceCard';
import { type HomeChoice, homeChoiceSaver } from './serviceChoices';

/** Which server each part of the app comes from. */
export function ServicesPage() {
  const t = useTranslate();
  const registry = useServicesRegistry();
  // The language is part of the key, so switching it asks for the registry again.
  const { loading, reload } = useLoad([useLanguage()], () => refreshServices(true));
  const { isAdmin, isLimited } = useRole();
  const [refused, setRefused] = useState(false);
  // React calls homeChoiceSaver once, as the initial state, and keeps its result. All cards thus
  // share one order of saves across renders.
  const [saveHomeChoice] = useState(homeChoiceSaver);

  const save = (service: string, choice: HomeChoice) =>
    saveHomeChoice(service, choice).catch((error) => {
      // Nothing resets this while the page is mounted: the cards lose the right to change, and the
      // note turns into a failure.
      if (statusOf(error) === 403) setRefused(true);
      // Thrown on, so that the caller of onSaveHome learns of the failure too.
      throw error;
    });

  // A registry from an earlier visit shows at once, and also when the refresh fails.
  const error = registry || loading ? undefined : new Error(t('services.couldNotLoad'));
  return (
    <SettingsSubPage
      title={t('services.title')}
      load={{ data: registry ?? undefined, error, loading, reload }}
      errorTestId="services-error"
    >
      {registry && (
        <>
          {(isLimited || refused) && (
            <Note failed={refused} testId="services-read-only">
              {t(refused ? 'services.notAdmin' : 'services.readOnly')}
            </Note>
          )}
          <p className="hint">{t('services.note', { home: serverLabel(registry.this) })}</p>
          <div className="subpage-cards" data-testid="services">
            {registry.services.map((service) => (
              <ServiceCard
                key={service.id}
                service={service}
                registry={registry}
                canChangeHome={isAdmin && !refused}
                onSaveHome={(choice) => save(service.id, choice)}
              />
            ))}
          </div>
        </>
      )}
    </SettingsSubPage>
  );
}
