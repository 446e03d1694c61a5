import type { ReactNode, Ref } from 'react';

interface NoteProps {
  failed?: boolean;
  testId?: string;
  ref?: Ref<HTMLParagraphElement>;
  children: ReactNode;
}

/** One line that says how something went: read out at once when it failed, in its turn otherwise. */
export const Note = ({ failed, testId, ...rest }: NoteProps) => (
  <p
    className={failed ? 'status failed' : 'status'}
    role={failed ? 'alert' : 'status'}
    data-testid={testId}
    {...rest}
  />
);
