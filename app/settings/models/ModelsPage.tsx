/*
 * Shows which model each feature of a server uses and lets those with the right to it choose
 * another. ModelsPage loads the settings and passes them to Models, which holds what the rows
 * share: the one open row, the features with unsaved drafts and whether the server has refused a
 * change. Rows report back through a single set of events, and a save goes straight to the loaded
 * data's setter. While any draft is unsaved, LeaveGuard is mounted and asks before the page is
 * left.
 */
import { useEffect, useState } from 'react';
import { useBlocker } from 'react-router';
import { useRole } from '~/core/api/account/useRole';
import { fetchModelSettings, type ModelSettings } from '~/core/api/settings/models';
import { useFeature } from '~/core/net/features/featureHooks';
import { usePageServer } from '~/core/net/pageServer';
import { useHeldServer } from '~/core/net/routing/byServer';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { SettingsSubPage } from '~/settings/page/SettingsSubPage';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import type { ChooserEvents } from './ModelChooser';
import { ModelFeatureRow } from './ModelFeatureRow';
import { isRefusal } from './modelRules';
import './models.css';

/**
 * Kept outside the component so that adding and removing the listener use the same function.
 * Preventing the default is what makes the browser ask.
 */
const askBeforeUnload = (event: BeforeUnloadEvent) => event.preventDefault();

/** For as long as it is mounted, asks before the page is left. `features` names what is not saved yet. */
function LeaveGuard({ features }: { features: string[] }) {
  const t = useTranslate();
  // Covers navigation inside the app, while the beforeunload listener covers closing or reloading
  // the tab. A change of only the query or hash keeps the pathname and is let through.
  const blocker = useBlocker(({ currentLocation, nextLocation }) => currentLocation.pathname !== nextLocation.pathname);
  useEffect(() => {
    addEventListener('beforeunload', askBeforeUnload);
    return () => removeEventListener('beforeunload', askBeforeUnload);
  }, []);

  // The blocker has its proceed and reset functions only in the blocked state, so the sheet must
  // not be drawn before that.
  if (blocker.state !== 'blocked') return null;
  const title = t('models.leaveTitle');
  return (
    <Sheet label={title} onClose={blocker.reset}>
      <p data-testid="models-leave-body">{t('models.leaveBody', { features: formatItems(features) })}</p>
      <KeyRow>
        <Key look="danger" data-testid="models-leave" onClick={blocker.proceed}>
          {t('models.leave')}
        </Key>
        <Key look="primary" data-testid="models-stay" onClick={blocker.reset}>
          {t('models.stay')}
        </Key>
      </KeyRow>
    </Sheet>
  );
}

interface ModelsProps extends Pick<ChooserEvents, 'onSaved'> {
  /** The server that they are the settings of. */
  server: string;
  settings: ModelSettings;
}

function Models({ server, settings, onSaved }: ModelsProps) {
  const t = useTranslate();
  const account = useRole();
  // Nothing sets this back to false, so after one refusal the rows stay read-only until this
  // component is mounted anew.
  const [refused, setRefused] = useState(false);
  const [openKey, setOpenKey] = useState<string>();
  const [unsaved, setUnsaved] = useState<string[]>([]);
  const { roles, left_out: leftOut } = settings;

  const offersChoice = useFeature('models_choose', server);
  const showsUsage = useFeature('models_usage', server);
  // Either a limited account or a refusal by the server is enough. The note tells the two apart,
  // and a refusal takes precedence in its wording.
  const readOnly = account.isLimited || refused;
  const events: ChooserEvents = {
    onSaved,
    onRefused: () => setRefused(true),
    // Updates from the previous list, so reports from several rows in one batch do not overwrite
    // each other. A row should report true once per draft: a second true would add its key again,
    // while false removes every copy.
    onUnsaved: (key, isUnsaved) => setUnsaved((keys) => (isUnsaved ? [...keys, key] : keys.filter((k) => k !== key))),
  };
  // An empty label also falls back to the key, as does a key that no role has.
  const labelOf = (key: string) => roles.find((role) => role.key === key)?.label || key;

  // A row can be changed only once the account's role is known. Until then it is locked, though
  // the read-only note need not show. Toggling the open row closes it, and toggling another moves
  // the single open key there.
  return (
    <>
      {offersChoice && readOnly && (
        <div className="subpage-message">
          <Note failed={refused} testId="models-read-only">
            {t(refused ? 'models.err.notAdmin' : 'models.readOnly')}
          </Note>
        </div>
      )}
      <p className="hint">{t('models.note')}</p>
      <Section>
        <List testId="models">
          {roles.map((role) => (
            <ModelFeatureRow
              key={role.key}
              server={server}
              role={role}
              open={role.key === openKey}
              unsaved={unsaved.includes(role.key)}
              canChange={offersChoice && account.role !== undefined && !readOnly}
              showsUsage={showsUsage}
              events={events}
              onToggle={() => setOpenKey(role.key === openKey ? undefined : role.key)}
            />
          ))}
        </List>
      </Section>
      {leftOut.length > 0 && (
        <Section title={t('models.leftOut')} testId="models-left-out">
          <List>
            {leftOut.map(({ key, why }) => (
              <ListRow key={key} label={key} hint={why} />
            ))}
          </List>
        </Section>
      )}
      {unsaved.length > 0 && <LeaveGuard features={unsaved.map(labelOf)} />}
    </>
  );
}

/** Which model each feature of the server uses, and how much. An admin can choose another. */
export function ModelsPage() {
  const t = useTranslate();
  // Kept, so that a choice goes to no other server if this one is removed meanwhile.
  const server = useHeldServer(usePageServer());
  const settings = useLoad('models', (signal) => fetchModelSettings({ signal, server }));
  // A refusal to a guest is an expected answer, not a failed load. Its error is taken out of what
  // the sub page receives, and the status text below stands in its place.
  const isGuest = isRefusal(settings.error, 'guest');
  return (
    <SettingsSubPage
      title={t('models.title')}
      className="models-page"
      load={isGuest ? { ...settings, error: undefined } : settings}
      errorText={(message) => t('common.labelled', { label: t('models.couldNotLoad'), value: message })}
      errorTestId="models-error"
    >
      {isGuest && (
        <p className="load-state" role="status" data-testid="models-guest">
          {t('models.guest')}
        </p>
      )}
      {settings.data && <Models server={server} settings={settings.data} onSaved={settings.setData} />}
    </SettingsSubPage>
  );
}
