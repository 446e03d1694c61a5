interface PrintedProps {
  text: string;
  className?: string;
}

/** What was written for a fixed width: it scrolls for itself, also by the keyboard. */
export const Printed = ({ text, className }: PrintedProps) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: without the focus no key could scroll it
  <pre className={className} tabIndex={0}>
    {text}
  </pre>
);
