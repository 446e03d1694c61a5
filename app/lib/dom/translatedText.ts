/** The element that the browser shows in place of a text, while it translates the page. */
const translations = new WeakMap<Node, Element>();

/** Shows a text itself again. The browser then translates it anew. */
function putBack(node: Node | null): void {
  const translation = node && translations.get(node);
  if (!translation) return;
  translations.delete(node);
  translation.replaceWith(node);
}

/** Makes a method that changes the children of a node put back the texts that it is given. */
function putBackBefore(method: 'appendChild' | 'insertBefore' | 'removeChild'): void {
  const original = Node.prototype[method];
  function patched(this: Node, ...nodes: (Node | null)[]) {
    nodes.forEach(putBack);
    return Reflect.apply(original, this, nodes);
  }
  Object.assign(Node.prototype, { [method]: patched });
}

function putBackBeforeChanges(): void {
  const { get, set } = Object.getOwnPropertyDescriptor(Node.prototype, 'nodeValue') ?? {};
  Object.defineProperty(Node.prototype, 'nodeValue', {
    configurable: true,
    enumerable: true,
    get,
    set(this: Node, value: string | null) {
      putBack(this);
      set?.call(this, value);
    },
  });
  putBackBefore('appendChild');
  putBackBefore('insertBefore');
  putBackBefore('removeChild');
}

/**
 * Lets the browser translate the page. It puts a `font` element in the place of each text, but React goes on with the text
 * itself: it would change it unseen, and fail when it removes it. Call this before React starts.
 */
export function allowTranslation(): void {
  let isPatched = false;
  const noteTranslations = (changes: MutationRecord[]) => {
    // The element may come before the text goes, or after.
    let text: Text | undefined;
    let element: Element | undefined;
    for (const { target, addedNodes, removedNodes } of changes) {
      // What the browser does inside such an element, it does to its own texts.
      if (target.nodeName === 'FONT') continue;
      if (removedNodes[0] instanceof Text) text = removedNodes[0];
      if (addedNodes[0]?.nodeName === 'FONT') element = addedNodes[0] as Element;
      if (!text || !element) continue;
      translations.set(text, element);
      text = undefined;
      element = undefined;
      if (!isPatched) putBackBeforeChanges();
      isPatched = true;
    }
  };
  new MutationObserver(noteTranslations).observe(document.body, { childList: true, subtree: true });
}
