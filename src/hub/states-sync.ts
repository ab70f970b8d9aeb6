import { batch } from '@preact/signals';
import { type JsonRecord, sameInstant, textForm } from '../base/values';
import { InstanceControlPanel, type RecordMap } from '../state/instance-control-panel';
import { MainScreen } from '../state/main-screen';
import { getFilteredComponentsAndSaveToFiles, writeComponentFile } from './components';
import { recordsOf } from './fetch-list';
import type { InstanceRouter } from './instance-router';

/** The hub's answer to how everything is now; none when it keeps silent or fails. */
export const askForStates = ({ scope, instanceSession, statesURL }: InstanceRouter) =>
  scope.still(
    instanceSession
      .get(statesURL, {
        connectTimeout: 2,
        receiveTimeout: 2,
        displayExceptions: false,
        allowStatuses: [200, 403, 404],
      })
      .catch(() => undefined),
  );

/** Merges the hub's list of present values into the components: one request, however many have changed. */
export class StatesSync {
  readonly #router: InstanceRouter;
  #running = false;
  /** Values that came before the components they belong to. */
  #early: JsonRecord[] | undefined;

  constructor(router: InstanceRouter) {
    this.#router = router;
  }

  /** True when the hub answered. While one runs, others are told how the connection stands. */
  async run(attempts: number): Promise<boolean> {
    if (this.#running) return InstanceControlPanel.hubConnected;
    this.#running = true;
    try {
      return await this.#attempt(attempts);
    } finally {
      this.#running = false;
    }
  }

  async #attempt(attempts: number): Promise<boolean> {
    const { scope, instanceSession } = this.#router;
    for (let left = attempts; left > 0; left--) {
      if (this.#router.stopped || this.#router.held) return false;
      if (this.#router.instanceSlug !== undefined && this.#router.httpAddress) {
        const before = presentRecords();
        const answer = await askForStates(this.#router);
        if (answer?.statusCode === 200) {
          InstanceControlPanel.hubConnected = true;
          this.#take(recordsOf(answer.data, 'component_values') ?? [], before);
          return true;
        }
        if (answer) {
          InstanceControlPanel.hubConnected = false;
          if (answer.statusCode === 403) instanceSession.markAuthStale();
          return false;
        }
      }
      if (left > 1) await scope.wait(300);
    }
    InstanceControlPanel.hubConnected = false;
    return false;
  }

  /** Applies what came too early, now that the components are there. */
  componentsLoaded() {
    const early = this.#early;
    this.#early = undefined;
    if (early) this.#take(early, presentRecords());
  }

  /** `before` is what was known when the hub was asked. */
  #take(values: JsonRecord[], before: RecordMap) {
    this.#early = MainScreen.componentsMap.ids.length ? undefined : values;
    if (this.#early) return;
    const redefined = mergeValues(values, before, (record) => writeComponentFile(this.#router.scope, record));
    // The values don't carry what else has changed: icon, configuration, zone.
    if (redefined.length)
      this.#router.scope.background('Components were not fetched again', () =>
        getFilteredComponentsAndSaveToFiles(this.#router, redefined),
      );
  }
}

const presentRecords = (): RecordMap =>
  new Map(MainScreen.componentsMap.ids.map((id) => [id, MainScreen.componentsMap.get(id)!]));

/** Answers the ids of the components whose definition has changed. */
function mergeValues(values: JsonRecord[], before: RecordMap, changed: (record: JsonRecord) => void): string[] {
  const redefined: string[] = [];
  batch(() => {
    for (const { id, ...news } of values) {
      const record = MainScreen.componentsMap.get(String(id));
      // What the feed has changed since the hub was asked is newer than the answer.
      if (!record || record !== before.get(String(id))) continue;
      const moved = Object.keys(news).filter((key) => textForm(news[key]) !== textForm(record[key]));
      if (!moved.length) continue;
      const isRedefined = moved.includes('last_modified') && !sameInstant(news.last_modified, record.last_modified);
      if (isRedefined) redefined.push(String(id));
      // The new stamp comes with the new definition: should that fail, the next answer asks for it again.
      const merged = { ...record, ...news, ...(isRedefined && { last_modified: record.last_modified }) };
      MainScreen.componentsMap.set(String(id), merged);
      changed(merged);
    }
  });
  return redefined;
}
