const AFTER_SCROLLING = 200;
const waiting = new WeakMap<Element, ReturnType<typeof setTimeout>>();

/** Puts the cells of a list into the order of their places; the one with the focus is not moved, or it would lose it. */
function sort(list: Element) {
  const cells = [...list.children];
  const topOf = (cell: Element) => cell.getBoundingClientRect().top;
  const sorted = cells
    .map((cell) => ({ cell, top: topOf(cell) }))
    .sort((one, other) => one.top - other.top)
    .map(({ cell }) => cell);
  if (sorted.every((cell, at) => cell === cells[at])) return;
  const still = sorted.findIndex((cell) => cell.contains(document.activeElement));
  sorted.forEach((cell, at) => {
    if (at < still) list.insertBefore(cell, sorted[still] ?? null);
    else if (at > still) list.append(cell);
  });
}

/**
 * A list that uses its rows again draws them in any order, but Tab and screen readers follow the page's. Call it with a
 * row whenever that shows something else.
 */
export function keepRowsInOrder(row: unknown) {
  const list = row instanceof HTMLElement ? row.parentElement?.parentElement : undefined;
  if (!list) return;
  clearTimeout(waiting.get(list));
  waiting.set(
    list,
    setTimeout(() => sort(list), AFTER_SCROLLING),
  );
}
