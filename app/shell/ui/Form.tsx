import type { ComponentProps, FormEvent } from 'react';
import { useWaits, WaitingContext } from './Button';

interface FormProps extends Omit<ComponentProps<'form'>, 'onSubmit'> {
  /** What it holds is on its way. */
  busy?: boolean;
  onSubmit: () => void;
}

/**
 * A form that the app sends itself. Until that is answered, nothing in it can be changed: the answer may close or empty it,
 * with all that was typed since. The keys of its `KeyRow` say themselves whether they wait, as Cancel needn't.
 */
export function Form({ busy, onSubmit, ...rest }: FormProps) {
  const isWaiting = useWaits(busy);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!isWaiting) onSubmit();
  };
  return (
    <WaitingContext value={isWaiting}>
      <form onSubmit={submit} {...rest} />
    </WaitingContext>
  );
}
