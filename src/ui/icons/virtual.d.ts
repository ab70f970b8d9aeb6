declare module 'virtual:icons' {
  /** The inside of each drawing, by name and weight. */
  const drawings: ReadonlyMap<string, string>;
  export default drawings;
}
