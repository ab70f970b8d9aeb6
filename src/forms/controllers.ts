import { isRecord, type JsonRecord, recordsIn, textForm, textOrEmpty } from '../base/values';

/** A type of component that the hub can run. */
export interface Controller {
  readonly uid: string;
  readonly name: string;
  /** Markdown. */
  readonly info: string;
  /** The hub looks for its devices by itself, while the user reads this HTML. */
  readonly isDiscoverable: boolean;
  readonly discoveryMessage: string;
}

export interface Gateway {
  readonly name: string;
  readonly info: string;
  readonly controllers: readonly Controller[];
}

const readController = ({ uid, name, info, is_discoverable, discovery_msg }: JsonRecord): Controller => ({
  uid: textForm(uid),
  name: textForm(name),
  info: textOrEmpty(info),
  isDiscoverable: is_discoverable === true,
  discoveryMessage: textOrEmpty(discovery_msg),
});

/** What the hub can run, by the gateway that reaches it. */
export const gatewaysIn = (answer: unknown): readonly Gateway[] =>
  Object.values(isRecord(answer) ? answer : {})
    .filter(isRecord)
    .map(({ name, info, controllers }) => ({
      name: textForm(name),
      info: textOrEmpty(info),
      controllers: recordsIn(controllers).map(readController),
    }));

export const controllersIn = (answer: unknown) => gatewaysIn(answer).flatMap(({ controllers }) => controllers);
