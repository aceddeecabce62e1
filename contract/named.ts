/** A record as others point at it. */
export interface Named {
  id: number;
  name: string;
}

/** A code, and what it is called. */
export interface Coded {
  nod: number;
  name: string;
}
