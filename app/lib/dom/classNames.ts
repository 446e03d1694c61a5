/** Joins the class names that apply: `classNames('pill', chosen && 'on')`. */
export const classNames = (...names: (string | false | null | undefined)[]): string => names.filter(Boolean).join(' ');
