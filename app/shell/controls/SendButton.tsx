import { Button, type ButtonProps } from '~/shell/ui/Button';
import './send.css';

/** The send icon in two variants; the style sheet shows one of them. */
const SendArrow = () => (
  <span className="send-arrow">
    <span className="send-arrow-plain">↑</span>
    <svg className="send-arrow-curved" viewBox="0 0 24 24" aria-hidden="true">
      <path d="M6 20c0-7 3-11.500 11-11.500M12.500 4l5 4.500-5 4.500" />
    </svg>
  </span>
);

interface SendButtonProps extends ButtonProps {
  label: string;
  /** The message waits for something. */
  busy?: boolean;
}

/** The key that sends what was written. */
export const SendButton = ({ label, busy, className = '', ...rest }: SendButtonProps) => (
  <Button className={`send ${className}`.trim()} aria-label={label} aria-busy={busy} title={label} {...rest}>
    {busy ? <span className="spinner" aria-hidden /> : <SendArrow />}
  </Button>
);
