import type { Bridge } from '~/core/api/people/bridges';
import { phoneNetworks, phoneSignIn } from '~/core/phone/companion/accounts';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useOnReturn } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';
import { secondTapMs } from '~/shell/gestures/secondTap';
import { swallowClickNear } from '~/shell/gestures/swallowClick';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { dismissedSuggestions, dismissSuggestion, installedChatApps, suggestBridges } from './chatApps';
import { NetworkLogo } from './NetworkLogo';

interface BridgeSuggestionsProps {
  /** Undefined until the server has answered. One that refuses has none. */
  bridges: Bridge[] | undefined;
  onSignIn: (bridge: Bridge) => void;
}

/** Offers to bridge the chat apps on this phone that have no bridged account yet. */
export function BridgeSuggestions({ bridges, onSignIn }: BridgeSuggestionsProps) {
  const t = useTranslate();
  const installed = useLoad('apps', installedChatApps).data ?? [];
  const phone = useLoad('networks', phoneNetworks);
  useOnReturn(phone.reload);
  const dismissed = useStore(dismissedSuggestions);
  const wanted = installed.filter(({ id }) => !dismissed.includes(id));
  // An app may be signed in on the server or on the phone, so both are needed.
  const isKnown = bridges && !(phone.loading && phone.data === undefined);
  const suggestions = isKnown ? suggestBridges(wanted, bridges, phone.data) : [];
  if (suggestions.length === 0) return null;

  return (
    <Section title={t('bridges.suggestions')} testId="bridge-suggestions">
      <p className="hint">{t('bridges.suggestionsWhy')}</p>
      <List>
        {suggestions.map(({ app, bridge, phoneNetwork }) => (
          <ListRow
            key={app.id}
            icon={<NetworkLogo id={app.id} name={app.name} size={28} />}
            label={app.name}
            hint={bridge ? t('bridges.suggestOnServer', { server: bridge.name }) : t('bridges.suggestOnPhone')}
          >
            {app.id === 'signal' && <p className="hint">{t('bridges.suggestSignalQr')}</p>}
            <KeyRow>
              <Key
                onClick={({ clientX, clientY }) => {
                  dismissSuggestion(app.id);
                  // A second tap would turn down the next one, which has come under the finger. Whoever means that takes longer.
                  swallowClickNear(clientX, clientY, secondTapMs);
                }}
              >
                {t('bridges.notNow')}
              </Key>
              <Key look="primary" onClick={() => (bridge ? onSignIn(bridge) : phoneSignIn(phoneNetwork))}>
                {t('bridges.signIn')}
              </Key>
            </KeyRow>
          </ListRow>
        ))}
      </List>
    </Section>
  );
}
