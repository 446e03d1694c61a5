/** The value of a CSS length variable in px, whatever it is made of; 0 when it is not set. */
export function cssLengthPx(name: string): number {
  const probe = document.createElement('div');
  probe.style.cssText = `position: fixed; visibility: hidden; height: var(${name}, 0px)`;
  document.body.append(probe);
  const { height } = probe.getBoundingClientRect();
  probe.remove();
  return height;
}
