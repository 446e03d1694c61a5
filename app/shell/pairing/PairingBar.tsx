import { BackButton } from '~/shell/nav/back/BackButton';
import { useGoBack } from '~/shell/nav/back/goBack';

interface PairingBarProps {
  title: string;
  /** Where the back link leads when nothing came before this page; without it there is no back link. */
  back?: string;
  backTitle?: string;
  onBack?: () => void;
}

export function PairingBar({ title, back, backTitle, onBack }: PairingBarProps) {
  const goBack = useGoBack(back);
  const press = () => {
    onBack?.();
    goBack();
  };
  return (
    <header className="bar">
      {back && <BackButton title={backTitle} parent={back} onTap={press} />}
      <h1>{title}</h1>
    </header>
  );
}
