export type DocumentContent = string | Uint8Array<ArrayBuffer>;

/** The app's private folder. Read without waiting; writes are whole and keep their order. */
export interface Documents {
  read(path: string): DocumentContent | undefined;
  /**
   * The new content can be read at once; the promise tells when it is stored. `cache` marks what can be fetched
   * again: it is written behind the rest.
   */
  write(path: string, content: DocumentContent, options?: { readonly cache?: boolean }): Promise<void>;
  /** Removes a file, or a folder with all that lies in it. */
  remove(path: string): Promise<void>;
  /** The paths of all files below a folder. */
  list(folder: string): string[];
}
