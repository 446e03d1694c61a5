import { pageSelector } from '~/shell/pageSelectors';

let rule: CSSStyleDeclaration | undefined;

function findRule(): CSSStyleDeclaration {
  if (rule) return rule;
  const sheet = new CSSStyleSheet();
  sheet.insertRule(`${pageSelector.floating} {}`);
  document.adoptedStyleSheets = [...document.adoptedStyleSheets, sheet];
  rule = (sheet.cssRules[0] as CSSStyleRule).style;
  return rule;
}

/**
 * Sets or removes a length that the floating elements' styles read. It belongs to them alone: on the root, each change
 * would restyle the whole conversation.
 */
export function setFloatingLength(name: `--${string}`, px: number | undefined): void {
  const style = findRule();
  const length = px === undefined ? '' : `${px}px`;
  if (style.getPropertyValue(name) !== length) style.setProperty(name, length);
}
