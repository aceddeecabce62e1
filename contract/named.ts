/** A record as others point at it. */
export interface Named {
  id: number;
  name: string;
}
