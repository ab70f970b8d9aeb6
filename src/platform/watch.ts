/** The watch on the user's wrist, which shows some of what the app knows. */
export interface Watch {
  /** Hands it what it shows whenever it asks, until the answer is called. */
  serve(dashboard: () => { readonly [key: string]: unknown }): () => void;
}
