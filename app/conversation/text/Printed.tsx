import { showDirectionMarks } from '~/lib/text';

interface PrintedProps {
  text: string;
  className?: string;
}

/** Preformatted text that scrolls on its own, also by keyboard. */
export const Printed = ({ text, className }: PrintedProps) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: it needs the focus to scroll by keyboard
  <pre className={className} tabIndex={0}>
    {showDirectionMarks(text)}
  </pre>
);
