import type { InputHTMLAttributes } from 'react';
import type { LoginField } from '~/core/api/people/bridges';
import { own } from '~/lib/data/records';

type InputHints = Pick<InputHTMLAttributes<HTMLInputElement>, 'type' | 'inputMode' | 'autoComplete'>;

const hints: Record<string, InputHints> = {
  password: { type: 'password', autoComplete: 'current-password' },
  phone_number: { type: 'tel', inputMode: 'tel', autoComplete: 'tel' },
  email: { type: 'email', inputMode: 'email', autoComplete: 'email' },
  '2fa_code': { type: 'text', inputMode: 'numeric', autoComplete: 'one-time-code' },
  url: { type: 'url', inputMode: 'url', autoComplete: 'url' },
  domain: { type: 'text', inputMode: 'url', autoComplete: 'off' },
  username: { type: 'text', autoComplete: 'username' },
};

/** The attributes of the text box for a sign-in field. */
export const fieldInputAttrs = ({ type }: Pick<LoginField, 'type'>): InputHints =>
  own(hints, type) ?? { type: 'text', autoComplete: 'off' };

/** Whether a whole value fits a server's pattern. A missing or invalid pattern never blocks the user. */
export function matchesPattern(pattern: string | undefined, value: string): boolean {
  try {
    return !pattern || new RegExp(`^(?:${pattern})$`).test(value);
  } catch {
    return true;
  }
}

/** The last character leaves out the punctuation that ends a sentence. */
const link = /(https?:\/\/[^\s<>()[\]]+[^\s<>()[\].,;:!?'"])/i;

/** Splits a bridge's instructions into plain text and links. */
export const splitLinks = (instructions: string): { text: string; url?: string }[] =>
  instructions.split(link).flatMap((text, at) => (text ? { text, ...(at % 2 === 1 && { url: text }) } : []));
