import { Field, verbatimInput } from '~/shell/ui/Field';

interface AddressFieldProps {
  label: string;
  placeholder: string;
  value: string;
  waits?: boolean;
  onChange: (text: string) => void;
}

/** A box for a web address, which the keyboard leaves as it is typed. */
export const AddressField = ({ onChange, ...field }: AddressFieldProps) => (
  <Field {...field} inputMode="url" {...verbatimInput} onChange={(event) => onChange(event.target.value)} />
);
