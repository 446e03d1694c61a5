/** The blocks of a document in page order; each carries the source line where it starts as `data-line`. */
export const blocksIn = (area: HTMLElement) => [...area.querySelectorAll<HTMLElement>('[data-line]')];

export const lineOf = (block: HTMLElement) => Number(block.dataset.line);

/** How far a block's top is below the top of its scroll area, in pixels. */
export const offsetIn = (area: HTMLElement, block: HTMLElement) =>
  block.getBoundingClientRect().top - area.getBoundingClientRect().top;
