/*
 * Draws one login of a coding agent: its state, its name and status, and what can be done with it.
 * `Controls` shows a single thing at a time, either an open form or question or else the row's
 * keys. Which one is open comes from `actions.panels`, where a panel holds the key of the row or
 * slot it belongs to. Pressing a key opens a panel or starts the work, and the components here
 * keep nothing but typed text. The rules for what is offered and said come from `harnessRules`.
 */
import { CircleAlert, CircleCheck, CircleDashed } from 'lucide-react';
import { useState } from 'react';
import type { HarnessEntry, HarnessUpdate } from '~/core/api/settings/harnesses';
import { useAdvancedMode } from '~/core/device/switches';
import { isWebAddress } from '~/core/native/webAddress';
import { WebLink } from '~/devices/WebLink';
import { useTranslate } from '~/i18n/runtime';
import { InlineForm } from '~/settings/page/subPageParts';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { ListRow } from '~/shell/ui/rows/ListRow';
import {
  aboutText,
  type Health,
  harnessHealth,
  harnessKey,
  harnessName,
  harnessStatusLine,
  installLabel,
  offeredActions,
} from './harnessRules';
import { type ApiKeySlot, type HarnessActions, slotKey } from './useHarnessActions';

/**
 * The names are those of `Health`, so a new state there needs an icon here.
 */
const icons = { ok: CircleCheck, missing: CircleAlert, unknown: CircleDashed };

/** A row's state at a glance; the row's text says the same. Without a state it only keeps the rows aligned. */
export function HealthMark({ health }: { health?: Health }) {
  // No state borrows the icon of `unknown`, but the class below tells them apart: `none` for the
  // first, `unknown` for the second. Styles can thus hide the one and show the other.
  const Icon = icons[health ?? 'unknown'];
  return <Icon className={`health-mark ${health ?? 'none'}`} aria-hidden />;
}

interface SlotProps {
  entry: HarnessEntry;
  slot: ApiKeySlot;
  actions: HarnessActions;
}

/**
 * The form's `busy` follows this slot alone, while its submit key also waits for whatever else the
 * shared action is running. A blank key can't be submitted with that key, because an empty one
 * would mean removal.
 */
function KeyEditor({ entry, slot, actions }: SlotProps) {
  const t = useTranslate();
  const [key, setKey] = useState('');
  const provider = { provider: slot.name };
  const busy = actions.isRunning('apiKey', slotKey(entry, slot));
  // Without a second argument no row or slot matches the panel any more, which closes it.
  // Cancelling in the other forms and questions works the same way.
  const cancel = () => actions.showPanel('apiKey');
  return (
    <InlineForm busy={busy} onSubmit={() => actions.saveApiKey(entry, slot, key)} onCancel={cancel}>
      <Field
        label={t('harnesses.keyLabel', provider)}
        type="password"
        autoFocus
        // Uncontrolled, because React would copy the secret into the element's `value` attribute.
        onChange={(event) => setKey(event.target.value)}
        {...verbatimInput}
      />
      <p className="hint">
        {t('harnesses.freeModelsHint', provider)}{' '}
        {isWebAddress(slot.signup) && (
          <WebLink url={slot.signup} className="link">
            {t('harnesses.getKey')}
          </WebLink>
        )}
      </p>
      <KeyRow>
        <Key onClick={cancel}>{t('common.cancel')}</Key>
        <BusyKey type="submit" look="primary" busy={busy} disabled={!key.trim()} waits={actions.action.busy}>
          {t('harnesses.saveKey')}
        </BusyKey>
      </KeyRow>
    </InlineForm>
  );
}

/**
 * A set key is removed in two steps: the key opens the `removeKey` panel, and only confirming
 * there calls `saveApiKey` with an empty string.
 */
function Slot({ entry, slot, actions }: SlotProps) {
  const t = useTranslate();
  // Joins agent and slot, so that the same provider under another agent doesn't open or show as
  // busy too.
  const key = slotKey(entry, slot);
  const { busy } = actions.action;
  if (actions.panels.apiKey === key) return <KeyEditor entry={entry} slot={slot} actions={actions} />;
  // Stays open while the removal runs, with `busy` handed to the question, since nothing here
  // closes it on confirming.
  if (actions.panels.removeKey === key) {
    return (
      <Confirm
        question={t('harnesses.confirmRemoveKey', { provider: slot.name })}
        confirmLabel={t('harnesses.removeKey')}
        danger
        busy={busy}
        onConfirm={() => actions.saveApiKey(entry, slot, '')}
        onCancel={() => actions.showPanel('removeKey')}
      />
    );
  }
  return (
    <div className="subpage-keys api-key">
      {slot.set ? (
        <>
          <span>{t('harnesses.keySet', { provider: slot.name })}</span>
          <BusyKey
            busy={actions.isRunning('apiKey', key)}
            waits={busy}
            onClick={() => actions.showPanel('removeKey', key)}
          >
            {t('harnesses.removeKey')}
          </BusyKey>
        </>
      ) : (
        <Key waits={busy} onClick={() => actions.showPanel('apiKey', key)}>
          {t('harnesses.addKey', { provider: slot.name })}
        </Key>
      )}
    </div>
  );
}

/** The providers whose API keys add free models to an agent. A key is sent once and never shown again. */
function ApiKeys({ entry, actions }: Omit<SlotProps, 'slot'>) {
  // Rendered only for an agent that is present, has no `profile` and has at least one slot.
  // Further logins of an agent therefore don't repeat its keys, and the heading never stands
  // alone.
  const t = useTranslate();
  return (
    <div className="api-keys" data-testid="api-keys">
      <h3>{t('harnesses.freeModels')}</h3>
      {entry.api_keys.map((slot) => (
        <div key={slot.id} data-provider={slot.id}>
          <Slot entry={entry} slot={slot} actions={actions} />
        </div>
      ))}
    </div>
  );
}

interface HarnessRowProps {
  entry: HarnessEntry;
  /**
   * Undefined while the updates are loading or if none is known for this agent. The row is drawn
   * all the same.
   */
  update: HarnessUpdate | undefined;
  actions: HarnessActions;
}

/**
 * Asks for the name of a further login. The name is passed on as typed; trimming serves only to
 * keep the submit key disabled for blanks.
 */
function AddLoginForm({ entry, actions }: Omit<HarnessRowProps, 'update'>) {
  const t = useTranslate();
  const [name, setName] = useState('');
  // The same pair of action name and row key that `ActionKeys` asks about, so the work shows as
  // running in the form that replaced the key.
  const busy = actions.isRunning('add', harnessKey(entry));
  const cancel = () => actions.showPanel('add');
  return (
    <InlineForm busy={busy} onSubmit={() => actions.addLogin(entry, name)} onCancel={cancel}>
      <Field
        label={t('harnesses.loginName')}
        hint={t('harnesses.loginHint', { agent: harnessName(entry) })}
        placeholder={t('harnesses.loginNamePlaceholder')}
        maxLength={24}
        autoFocus
        value={name}
        onChange={(event) => setName(event.target.value)}
        {...verbatimInput}
      />
      <KeyRow>
        <Key onClick={cancel}>{t('common.cancel')}</Key>
        <BusyKey type="submit" look="primary" busy={busy} disabled={!name.trim()} waits={actions.action.busy}>
          {t('harnesses.addLogin')}
        </BusyKey>
      </KeyRow>
    </InlineForm>
  );
}

/**
 * The offered names decide which keys appear and in which order; the table below only dresses
 * them.
 */
function ActionKeys({ entry, update, actions }: HarnessRowProps) {
  const t = useTranslate();
  const offered = offeredActions(entry, update, useAdvancedMode());
  // Avoids an empty box that would still take up room in the row.
  if (offered.length === 0) return null;

  const key = harnessKey(entry);
  // Must have an entry for each name that `offeredActions` can return, as it is looked up without
  // a check. A key is primary where it is the next thing to do: installing an agent that isn't
  // present, or signing in where `auth` is `out`. An update of a present agent uses `install` too,
  // but stays plain.
  const keys = {
    install: { label: installLabel(t, entry, update), primary: !entry.present },
    login: { label: t('harnesses.signIn'), primary: entry.auth === 'out' },
    logout: { label: t('harnesses.signOut'), primary: false },
    add: { label: t('harnesses.addLogin'), primary: false },
    remove: { label: t('harnesses.removeLogin'), primary: false },
  };
  // Installing and signing in start at once. The other three open a panel under their own name,
  // which `Controls` looks for: `add` needs a name first, while `logout` and `remove` ask before
  // they do anything.
  return (
    <div className="subpage-keys">
      {offered.map((name) => (
        <BusyKey
          key={name}
          look={keys[name].primary ? 'primary' : 'plain'}
          busy={actions.isRunning(name, key)}
          waits={actions.locked}
          onClick={() =>
            name === 'install' || name === 'login' ? actions.run(entry, name) : actions.showPanel(name, key)
          }
        >
          {keys[name].label}
        </BusyKey>
      ))}
    </div>
  );
}

/** The row's open form or question, else its keys. */
function Controls({ entry, update, actions }: HarnessRowProps) {
  // The panels are tested in a fixed order, so if more than one were open for this row, `add`
  // would win over `remove`, and that over `logout`.
  const t = useTranslate();
  const key = harnessKey(entry);
  const { panels, action } = actions;
  if (panels.add === key) return <AddLoginForm entry={entry} actions={actions} />;
  if (panels.remove === key) {
    return (
      <Confirm
        question={t('harnesses.confirmRemoveLogin', { login: harnessName(entry) })}
        confirmLabel={t('harnesses.removeLogin')}
        danger
        busy={action.busy}
        onConfirm={() => actions.removeLogin(entry)}
        onCancel={() => actions.showPanel('remove')}
      />
    );
  }
  // Signing out has its own question and call, apart from removing the login, so the two can't be
  // confirmed for one another.
  if (panels.logout === key) {
    return (
      <Confirm
        question={t('harnesses.confirmSignOut', { agent: harnessName(entry) })}
        confirmLabel={t('harnesses.signOut')}
        danger
        busy={action.busy}
        onConfirm={() => actions.signOut(entry)}
        onCancel={() => actions.showPanel('logout')}
      />
    );
  }
  return <ActionKeys entry={entry} update={update} actions={actions} />;
}

/** One login of one coding agent. */
export function HarnessRow({ entry, update, actions }: HarnessRowProps) {
  const t = useTranslate();
  // What the agent is, as opposed to the status beside it, which also depends on `update`.
  const about = aboutText(t, entry);
  return (
    <ListRow
      data-agent={harnessKey(entry)}
      icon={<HealthMark health={harnessHealth(entry)} />}
      label={harnessName(entry)}
      hint={
        <>
          {about} <span className="harness-status">{harnessStatusLine(t, entry, update)}</span>
        </>
      }
    >
      <Controls entry={entry} update={update} actions={actions} />
      {entry.present && !entry.profile && entry.api_keys.length > 0 && <ApiKeys entry={entry} actions={actions} />}
    </ListRow>
  );
}
