/** An address taken apart; nothing if it is none. (`URL.canParse` is younger than the browsers that we serve.) */
export function urlOf(address: string): URL | undefined {
  try {
    return new URL(address);
  } catch {
    return undefined;
  }
}
