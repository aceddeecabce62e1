export interface SortOption {
  name: string;
  /** The server's sort field; without one its own order. */
  field?: string;
  /** The row has no direction. */
  notIcon?: true;
}

export type Direction = "" | "desc" | "asc";

interface Sorting {
  /** Position of the chosen row. */
  chosen: number;
  direction: Direction;
}

export const startSorting: Sorting = { chosen: 0, direction: "" };

/** A row sorts downwards first, then each tap on it turns the direction; another row starts anew. */
export function sortBy(options: readonly SortOption[], { chosen, direction }: Sorting, tapped: number): Sorting {
  if (options[tapped]?.notIcon) return { chosen: tapped, direction: "" };
  return { chosen: tapped, direction: tapped === chosen && direction === "desc" ? "asc" : "desc" };
}
