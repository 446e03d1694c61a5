import { Pencil, Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { useCanStartAgentChats } from '~/core/native/rules';
import { useDemoMode } from '~/core/servers/pairingHooks';
import { useTranslate } from '~/i18n/runtime';
import { useRail } from '~/shell/bars/corners/rail';
import './newChatKey.css';

interface FloatingKeyProps {
  to: string;
  label: string;
  testId: string;
  icon: ReactNode;
  children?: ReactNode;
}

function FloatingKey({ to, label, testId, icon, children }: FloatingKeyProps) {
  return (
    <Link className="fab" to={to} title={label} aria-label={label} data-testid={testId} data-rail={useRail()}>
      {icon}
      {children}
    </Link>
  );
}

/** The floating key that starts a chat with an agent, where this device may. It belongs in the page's dock. */
export function NewChatKey({ to = '/new', withLabel = false }: { to?: string; withLabel?: boolean }) {
  const t = useTranslate();
  if (!useCanStartAgentChats()) return null;
  const label = t('home.newChat');
  return (
    <FloatingKey to={to} label={label} testId="new-chat" icon={<Plus aria-hidden />}>
      {withLabel && <span>{label}</span>}
    </FloatingKey>
  );
}

/** The floating key that starts a text to a person. */
export function NewTextKey() {
  const t = useTranslate();
  if (useDemoMode()) return null;
  return (
    <FloatingKey to="/new?to=person" label={t('people.newText')} testId="new-text" icon={<Pencil aria-hidden />} />
  );
}
