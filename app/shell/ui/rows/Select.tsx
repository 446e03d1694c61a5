import { ChevronDown } from 'lucide-react';
import type { ComponentProps } from 'react';
import './controls.css';

/** A native select with the app's own frame and arrow. With a label and a hint it is a `SelectRow`. */
export const Select = (props: ComponentProps<'select'>) => (
  <span className="ui-select">
    <select {...props} />
    <ChevronDown aria-hidden />
  </span>
);
