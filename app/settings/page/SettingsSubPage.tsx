import type { ComponentProps } from 'react';
import { useTranslate } from '~/i18n/runtime';
import type { Action } from '~/lib/async/useAction';
import { SettingsOf } from '~/shell/controls/servers/SettingsOf';
import { SubPage } from '~/shell/nav/SubPage';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import './subPage.css';

type LoadProps = ComponentProps<typeof LoadState>;

interface SettingsSubPageProps
  extends Omit<ComponentProps<typeof SubPage>, 'bar'>,
    Pick<LoadProps, 'errorText' | 'errorTestId'> {
  /** The page's data; its loading and its failure show above the content. */
  load: LoadProps['of'];
  /** The server that they belong to. */
  server?: string;
  /** The outcome of its last action stays in view, wherever on the page that action was. */
  action?: Action;
}

/** A page below the settings that loads its content from the server. */
export function SettingsSubPage(props: SettingsSubPageProps) {
  const { load, server, action, errorText, errorTestId, className = '', children, ...page } = props;
  const t = useTranslate();
  return (
    <SubPage {...page} className={`settings-subpage ${className}`}>
      <SettingsOf server={server} />
      <LoadState of={load} loadingText={t('settings.checking')} errorText={errorText} errorTestId={errorTestId} />
      {action && (
        <div className="subpage-message">
          <ActionNote of={action} />
        </div>
      )}
      {children}
    </SubPage>
  );
}
