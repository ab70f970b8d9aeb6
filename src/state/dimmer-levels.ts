const levels = new Map<string, number>();

/** The last level at which each dimmer was lit, until the app ends: switched on, it will be there again. */
export const DimmerLevelCache = {
  get: (id: string) => levels.get(id),
  remember(id: string, level: number, threshold: number) {
    if (level > threshold) levels.set(id, level);
  },
};
