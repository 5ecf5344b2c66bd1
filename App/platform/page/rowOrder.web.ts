const SORT_DELAY_MS = 200;
const timers = new WeakMap<Element, ReturnType<typeof setTimeout>>();

/**
 * Sorts a list's DOM elements by their position on the screen. The focused one isn't moved: it would lose the focus.
 */
function sort(list: Element) {
  const cells = [...list.children];
  const topOf = (cell: Element) => cell.getBoundingClientRect().top;
  const sorted = cells
    .map((cell) => ({ cell, top: topOf(cell) }))
    .sort((one, other) => one.top - other.top)
    .map(({ cell }) => cell);
  if (sorted.every((cell, at) => cell === cells[at])) return;
  const focusedIndex = sorted.findIndex((cell) => cell.contains(document.activeElement));
  sorted.forEach((cell, at) => {
    if (at < focusedIndex) list.insertBefore(cell, sorted[focusedIndex] ?? null);
    else if (at > focusedIndex) list.append(cell);
  });
}

/**
 * Call it for a list row whenever its content has changed. Lists reuse their rows, so the order in the DOM differs from
 * the visible one after scrolling, and the Tab key and screen readers follow the DOM.
 */
export function keepRowsInOrder(row: unknown) {
  const list = row instanceof HTMLElement ? row.parentElement?.parentElement : undefined;
  if (!list) return;
  clearTimeout(timers.get(list));
  timers.set(
    list,
    setTimeout(() => sort(list), SORT_DELAY_MS),
  );
}
