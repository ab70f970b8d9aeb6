import type { Http } from '../http';
import type { CrashReports } from '../life';

/** Errors stand in the console. An error-tracking service hears of them where one is named; only then it is loaded. */
export function browserCrashReports(http: Http, service: string | undefined): CrashReports {
  const tracking = service
    ? import('./error-service').then(({ errorService }) => errorService(http, service))
    : undefined;
  // Whoever can't be told of errors makes none of his own.
  tracking?.catch(() => {});
  return {
    report(error, place) {
      console.error(place, error);
      void tracking?.then((reports) => reports.report(error, place)).catch(() => {});
    },
  };
}
