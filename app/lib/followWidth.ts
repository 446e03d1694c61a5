/** Tells an element's width in px, now and whenever it changes. Answers how to stop. */
export function followWidth(element: Element, tell: (width: number) => void): () => void {
  let last = -1;
  const sizes = new ResizeObserver(() => {
    const { width } = element.getBoundingClientRect();
    if (width === last) return;
    last = width;
    tell(width);
  });
  sizes.observe(element);
  return () => sizes.disconnect();
}
