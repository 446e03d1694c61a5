import { Component, type ReactNode } from 'react';
import { findRow } from '~/conversation/viewport/jumpToMessage';

const scrollers = '.code-block pre, .table-scroll';

/** A place in an element's text, as the number of letters before it. Spaces don't count: they differ with the drawing. */
function lettersBefore(element: Element, node: Node, offset: number): number {
  const range = document.createRange();
  range.setStart(element, 0);
  range.setEnd(node, offset);
  return range.toString().replace(/\s/g, '').length;
}

function placeAfter(element: Element, letters: number): [Node, number] | undefined {
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  let left = letters;
  while (walker.nextNode()) {
    const { data } = walker.currentNode as Text;
    for (let at = 0; at < data.length; at += 1) {
      if (left === 0) return [walker.currentNode, at];
      if (/\S/.test(data.charAt(at))) left -= 1;
    }
    if (left === 0) return [walker.currentNode, data.length];
  }
  return undefined;
}

/** Notes what is selected in an element, and how far its code is scrolled. The returned function restores that. */
function noteReading(element: Element): () => void {
  const scrolled = [...element.querySelectorAll(scrollers)].map(({ scrollLeft }) => scrollLeft);
  const { anchorNode, anchorOffset, focusNode, focusOffset, isCollapsed } = getSelection() ?? {};
  const isSelected = !isCollapsed && element.contains(anchorNode ?? null) && element.contains(focusNode ?? null);
  const ends =
    isSelected && anchorNode && focusNode
      ? [lettersBefore(element, anchorNode, anchorOffset ?? 0), lettersBefore(element, focusNode, focusOffset ?? 0)]
      : [];
  return () => {
    for (const [at, scroller] of element.querySelectorAll(scrollers).entries()) scroller.scrollLeft = scrolled[at] ?? 0;
    const [anchor, focus] = ends.map((letters) => placeAfter(element, letters));
    if (anchor && focus) getSelection()?.setBaseAndExtent(...anchor, ...focus);
  };
}

interface KeepSelectionProps {
  /** The message. */
  id: string;
  /** When this changes, the text is drawn anew. */
  drawing: string;
  children: ReactNode;
}

/** What the reader has selected or scrolled in a message stays so when the voice begins or ends to read it. */
export class KeepSelection extends Component<KeepSelectionProps> {
  override getSnapshotBeforeUpdate({ drawing }: KeepSelectionProps): (() => void) | null {
    const row = drawing === this.props.drawing ? null : findRow(document.body, this.props.id);
    return row && noteReading(row);
  }

  override componentDidUpdate(_props: KeepSelectionProps, _state: object, restore: (() => void) | null): void {
    restore?.();
  }

  override render = () => this.props.children;
}
