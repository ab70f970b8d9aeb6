export interface CrashReports {
  /** `place` names where it happened. No report holds passwords, tokens, codes or cookies. */
  report(error: unknown, place: string): void;
}
