/*
 * Lets the user pick which server each service comes from, at two levels: the home server's
 * choice, and an override for this device. The registry and the overrides live in the shared
 * services store, which the page refreshes and reads; the paired servers are derived from the
 * pairing store. A home choice travels from a card's select through its saved value up to the
 * page, which sends it and watches for a refusal. A device choice is written straight to the
 * overrides.
 */
import { useState } from 'react';
import { useRole } from '~/core/api/account/useRole';
import { statusOf } from '~/core/model/apiError';
import { serverKeyAt } from '~/core/net/routing/byServer';
import {
  type NamedServer,
  refreshServices,
  type ServiceEntry,
  type ServicesRegistry,
  serviceOverrides,
  servicesVersion,
  setServiceOverride,
  useServicesRegistry,
} from '~/core/net/routing/services';
import { pairingStore } from '~/core/servers/pairingStore';
import { pairingLabel, pairingsInUse, useCurrentServerBase } from '~/core/servers/pairings';
import { withoutSlash } from '~/core/servers/serverBase';
import { useLanguage, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useSaved } from '~/lib/async/useSaved';
import { own } from '~/lib/data/records';
import { derivedStore, useStore } from '~/lib/store';
import { ServiceNote, serverLabel, useServiceLabel } from '~/shell/controls/servers/ServiceNote';
import { Note } from '~/shell/ui/Note';
import { RowText } from '~/shell/ui/rows/RowText';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { SettingsSubPage } from './page/SettingsSubPage';
import { type HomeChoice, homeChoiceSaver, homeChoices, serverAt } from './serviceChoices';

/**
 * Reshapes the pairings in use into the same form as a registry server. Bases lose their trailing
 * slash so that they can be compared with other bases, and a missing server id becomes an empty
 * string.
 */
const pairedServers = derivedStore([pairingStore], (): NamedServer[] =>
  pairingsInUse().map((pairing) => ({
    base: withoutSlash(pairing.server.base),
    server_id: pairing.server.id ?? '',
    name: pairingLabel(pairing),
  })),
);

/**
 * The select for this device's override of one service. It works from the paired servers, where
 * the home select works from the registry's offer.
 */
function DeviceChoice({ id }: { id: string }) {
  const t = useTranslate();
  const paired = useStore(pairedServers);
  // The subscription is to servicesVersion, while the value is read from serviceOverrides(), so a
  // change of the overrides must also move that version for this row to update.
  const override = useStore(servicesVersion, () => own(serviceOverrides(), id));
  // The paired entry is preferred over the stored override, so the row shows the pairing's current
  // label. The stored one is the fallback when its base is no longer paired.
  const chosen = override && (serverAt(paired, override.base) ?? override);
  // An override whose server is not paired is appended, because the select needs an option that
  // matches its value. With A and B paired and an override for C, the list is A, B, C.
  const offered = chosen && !paired.includes(chosen) ? [...paired, chosen] : paired;

  // An empty base clears the override by storing null, and a paired base stores that server. The
  // appended, unpaired server matches neither case, so picking it changes nothing.
  const choose = (base: string) => {
    const server = serverAt(paired, base);
    if (!base || server) setServiceOverride(id, server ?? null);
  };
  return (
    <SelectRow
      label={t('services.deviceChoice')}
      testId="service-device-pick"
      value={chosen?.base ?? ''}
      options={[
        { value: '', label: t('services.asHome') },
        ...offered.map((server) => ({ value: server.base, label: serverLabel(server) })),
      ]}
      onChange={choose}
    />
  );
}

/**
 * The page passes the same registry and right to change to each card. onSaveHome must reject when
 * saving fails, since the card takes its error from that promise.
 */
interface ServiceCardProps {
  service: ServiceEntry;
  registry: ServicesRegistry;
  canChangeHome: boolean;
  onSaveHome: (choice: HomeChoice) => Promise<void>;
}

/** The server that one service comes from: the home server's choice, and this device's. */
function ServiceCard({ service, registry, canChangeHome, onSaveHome }: ServiceCardProps) {
  const t = useTranslate();
  const serviceLabel = useServiceLabel();
  const { offered, chosen } = homeChoices(registry, service);
  // The select deals in bases, so the base is turned back into the full choice before saving. A
  // base that is not on offer ends without a request.
  const home = useSaved(chosen, async (base) => {
    const choice = offered.find((server) => server.base === base);
    if (choice) await onSaveHome(choice);
  });
  const thisServer = (server?: NamedServer) => t('services.thisServer', { server: serverLabel(server) });

  // Without the right to change it, the home choice is plain text. An empty label for the
  // service's server falls through to "this server". The device choice depends on service.allowed
  // instead, so a user who is not an admin may still have it.
  return (
    <Section title={serviceLabel(service.id, service.label)} data-service={service.id}>
      {canChangeHome ? (
        <SelectRow
          label={t('services.homeChoice')}
          testId="service-home-pick"
          value={home.value}
          options={offered.map((one) => ({ value: one.base, label: one.this ? thisServer(one) : serverLabel(one) }))}
          onChange={home.set}
        />
      ) : (
        <div className="ui-row ui-row-main ui-row-wraps">
          <RowText label={t('services.homeChoice')} />
          <span className="hint" data-testid="service-home">
            {serverLabel(service.server) || thisServer(registry.this)}
          </span>
        </div>
      )}
      {service.allowed ? (
        <DeviceChoice id={service.id} />
      ) : (
        <p className="hint" data-testid="service-not-allowed">
          {t('services.notAllowed')}
        </p>
      )}
      <ServiceNote id={service.id} />
      {/* The page explains a refusal. */}
      {home.error && statusOf(home.error) !== 403 && <Note failed>{home.error.message}</Note>}
    </Section>
  );
}

/**
 * Holds what the cards share: the registry, the user's role and whether the server has refused a
 * change. When the role is neither admin nor limited, the choices are plain text and no note
 * explains them.
 */
function Services({ home }: { home: string }) {
  const t = useTranslate();
  const registry = useServicesRegistry();
  // The result of the refresh is not read here; it arrives through useServicesRegistry. The
  // language is part of the load's key, so a change of language refreshes the registry.
  const { loading, reload } = useLoad([useLanguage()], () => refreshServices(true));
  const { isAdmin, isLimited } = useRole(home);
  // Once set, this stays set until the component is mounted anew, and it turns the home choice of
  // every card into text.
  const [refused, setRefused] = useState(false);
  // React calls the passed function once and keeps what it returns, so all cards save through one
  // saver for as long as the page is mounted.
  const [saveHomeChoice] = useState(homeChoiceSaver);

  // The error is thrown again after it is noted. Without that, the card's saved value would take a
  // failed save for a success.
  const save = (service: string, choice: HomeChoice) =>
    saveHomeChoice(home, service, choice).catch((error) => {
      // A 403 is explained once at the top of the page, so the card leaves out its own message for
      // that status.
      if (statusOf(error) === 403) setRefused(true);
      throw error;
    });

  // A registry from an earlier visit shows at once, and also when the refresh fails.
  const error = registry || loading ? undefined : new Error(t('services.couldNotLoad'));
  // The load is put together by hand: data from the store, loading and reload from the refresh,
  // and an error only when there is no registry and nothing is loading.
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

/** Which server each part of the app comes from, by the choice of the current one and by this device's. */
export function ServicesPage() {
  // The key changes with the home server, so React mounts a new Services and drops a refusal that
  // belonged to the previous server.
  const home = useCurrentServerBase();
  return <Services key={serverKeyAt(home)} home={home} />;
}
