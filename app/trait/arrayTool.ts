type List<T> = readonly T[] | null | undefined;

export const isEmpty = (value: { readonly length?: number } | null | undefined) =>
  value === undefined || value === null || (value.length ?? 1) <= 0;

/** Keys arrive as numbers or as texts: 5 matches "5". */
const positionOf = <T extends object>(list: readonly T[], field: keyof T, value: unknown) =>
  list.findIndex((item) => field in item && item[field] == value);

/** A new list in which the first match gives way to what `change` makes of it. */
function changed<T extends object>(list: List<T>, field: keyof T, value: unknown, change: (match: T) => T[]): T[] {
  const copy = [...(list ?? [])];
  const position = positionOf(copy, field, value);
  if (position >= 0) copy.splice(position, 1, ...change(copy[position]!));
  return copy;
}

export const _rplItemByField = <T extends object>(list: List<T>, field: keyof T, value: unknown, item: T) =>
  changed(list, field, value, () => [item]);

/** The record itself changes, so whoever else holds it sees the change. */
export const _rplDataByField = <T extends object>(list: List<T>, field: keyof T, value: unknown, changes: Partial<T>) =>
  changed(list, field, value, (match) => [Object.assign(match, changes)]);

export function _rplDataByIndex<T extends object>(list: List<T>, position: number, changes: Partial<T>): T[] {
  const copy = [...(list ?? [])];
  if (copy[position]) Object.assign(copy[position], changes);
  return copy;
}

export const _rmItemByField = <T extends object>(list: List<T>, field: keyof T, value: unknown) =>
  changed(list, field, value, () => []);

export const _cpItemByField = <T extends object>(
  list: List<T>,
  field: keyof T,
  value: unknown,
  changes: Partial<T> = {},
) => changed(list, field, value, (match) => [match, { ...match, ...changes }]);

export const _addItemByField = <T extends object>(list: List<T>, field: keyof T, value: unknown, item: T) =>
  changed(list, field, value, (match) => [match, item]);
