const SORT_DELAY_MS = 200;
const timers = new WeakMap<Element, ReturnType<typeof setTimeout>>();

/**
 * Sorts a list's DOM elements by their position on the screen. Never moves the element with the focus, because it would
 * lose the focus, but moves the others before or behind it.
 */
function sortByPosition(list: Element) {
  const cells = [...list.children];
  const topOf = (cell: Element) => cell.getBoundingClientRect().top;
  const sorted = cells
    .map((cell) => ({ cell, top: topOf(cell) }))
    .sort((one, other) => one.top - other.top)
    .map(({ cell }) => cell);
  if (sorted.every((cell, index) => cell === cells[index])) return;
  const focusedIndex = sorted.findIndex((cell) => cell.contains(document.activeElement));
  sorted.forEach((cell, index) => {
    if (index < focusedIndex) list.insertBefore(cell, sorted[focusedIndex] ?? null);
    else if (index > focusedIndex) list.append(cell);
  });
}

/**
 * Keeps the rows of a list in their visible order in the DOM, because the Tab key and screen readers follow the DOM.
 * Call it whenever a row's content has changed: while the user scrolls, lists reuse their rows in another order.
 */
export function keepRowsInOrder(row: unknown) {
  const list = row instanceof HTMLElement ? row.parentElement?.parentElement : undefined;
  if (!list) return;
  clearTimeout(timers.get(list));
  timers.set(
    list,
    setTimeout(() => sortByPosition(list), SORT_DELAY_MS),
  );
}
